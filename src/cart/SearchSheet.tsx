import type { ComponentProps, ReactNode } from 'react'
import { Sheet } from '../ui'
import { ProductFinder } from './ProductFinder'
import { SteadyContent } from './SteadyContent'

interface SearchSheetProps extends Omit<ComponentProps<typeof ProductFinder>, 'margin' | 'placeholder'> {
  title?: string
  placeholder?: string
  /** Above the search. */
  notice?: ReactNode
  visible: boolean
  onClose: () => void
}

/** The search of a phone, over the cart. */
export function SearchSheet(props: SearchSheetProps) {
  const {
    title = 'Agregar productos',
    placeholder = 'Buscar producto...',
    notice,
    visible,
    onClose,
    ...finder
  } = props
  return (
    <Sheet visible={visible} onClose={onClose} title={title} scroll={false}>
      <SteadyContent>
        {notice}
        <ProductFinder {...finder} placeholder={placeholder} margin={20} />
      </SteadyContent>
    </Sheet>
  )
}
