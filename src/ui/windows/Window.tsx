import { useLayoutEffect } from 'react'
import { Modal, type ModalProps } from 'react-native'
import { useIsHidden } from '../pages/Hideable'
import { WindowScanField } from '../scanning/ScanField'
import { useNewView, viewHasChanged } from './doubleTap'

export interface WindowProps extends Omit<ModalProps, 'onRequestClose'> {
  /** For people who can't see what has opened. */
  name: string
  /** It still slides away, but takes no taps any more. */
  closing?: boolean
  /** The back key and Escape. */
  onClose: () => void
}

/** Lies over everything else, also over other windows. */
export function Window({ name, closing = false, onClose, children, ...props }: WindowProps) {
  useNewView(closing ? undefined : name)
  // What lies below it appears.
  useLayoutEffect(() => viewHasChanged, [])
  if (useIsHidden()) return null
  return (
    <Modal
      aria-label={name}
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onClose}
      {...props}
    >
      {children}
      {!closing && <WindowScanField />}
    </Modal>
  )
}
