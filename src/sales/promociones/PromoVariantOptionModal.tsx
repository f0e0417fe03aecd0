import { Dialog } from '../../ui'

interface PromoVariantOptionModalProps {
  visible: boolean
  productName: string
  onApplyAll: () => void
  onSelectSpecific: () => void
  onClose: () => void
}

/** Asks whether a promotion is about a product with all its variants, or about one of them. */
export const PromoVariantOptionModal = (props: PromoVariantOptionModalProps) =>
  props.visible && (
    <Dialog
      title="¿Cómo aplicar la promoción?"
      message={props.productName}
      actions={[
        {
          label: 'Aplicar a todas las variantes',
          hint: 'La promoción aplicará para cualquier variante presente o futura de este producto.',
          onPress: props.onApplyAll,
        },
        {
          label: 'Seleccionar variante específica',
          hint: 'Elegir una variante individual específica (ej. Transparente, Rojo, XL, etc.).',
          onPress: props.onSelectSpecific,
        },
        { label: 'Cancelar', kind: 'cancel', onPress: props.onClose },
      ]}
      answer={({ onPress }) => onPress?.()}
    />
  )
