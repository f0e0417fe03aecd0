import { Modal, type ModalProps } from 'react-native'
import { useIsHidden } from '../pages/Hideable'
import { useNewView } from './doubleTap'

interface WindowProps extends Omit<ModalProps, 'onRequestClose'> {
  /** For people who can't see what has opened. */
  name: string
  /** The back key and Escape. */
  onClose: () => void
}

/** Lies over everything else, also over other windows. */
export function Window({ name, onClose, ...props }: WindowProps) {
  useNewView(name)
  if (useIsHidden()) return null
  return (
    <Modal
      {...{ 'aria-label': name }}
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onClose}
      {...props}
    />
  )
}
