import { StyleSheet, View } from 'react-native'
import { cloudNow } from '../../../database/cloud/cloudTime'
import { formatDate } from '../../../lib/dates'
import { type ColorName, type IconName, Row, Sheet, space } from '../../../ui'

export type SaleOption = 'date' | 'manual' | 'product' | 'variant' | 'notes' | 'seller' | 'promotion'

interface OptionsSheetProps {
  visible: boolean
  onClose: () => void
  date: number | undefined
  hasComments: boolean
  /** The options that this user can choose. */
  options: readonly SaleOption[]
  onSelect: (option: SaleOption) => void
}

/** Offers what a sale can have besides its goods: another date, free text, a promotion… */
export function OptionsSheet({ visible, onClose, date, hasComments, options, onSelect }: OptionsSheetProps) {
  const rows: [option: SaleOption, icon: IconName, color: ColorName, title: string, hint: string][] = [
    [
      'date',
      'calendar',
      'primary',
      'Editar Fecha',
      `Cambiar la fecha de la venta (${formatDate(date ?? cloudNow())})`,
    ],
    ['manual', 'keyboard-outline', 'purpleVibrant', 'Entrada Manual', 'Cobrar un monto sin producto'],
    [
      'product',
      'package-variant-closed',
      'success',
      'Crear Producto',
      'Añadir nuevo artículo simple al catálogo',
    ],
    ['variant', 'layers-plus', 'success', 'Crear Variante', 'Añadir variante a un producto existente'],
    [
      'notes',
      'note-text-outline',
      'orangeWarning',
      'Notas Adicionales',
      hasComments ? 'Editar comentarios del ticket' : 'Agrega comentarios al ticket',
    ],
    ['seller', 'account-tie-outline', 'blueVibrant', 'Añadir Vendedor', 'Asigna comisiones de esta venta'],
    ['promotion', 'tag-outline', 'danger', 'Añadir Promoción', 'Selecciona promociones activas'],
  ]
  return (
    <Sheet visible={visible} onClose={onClose} title="Más Opciones">
      <View style={styles.rows}>
        {rows
          .filter(([option]) => options.includes(option))
          .map(([option, icon, color, title, hint]) => (
            <Row
              key={option}
              icon={icon}
              color={color}
              title={title}
              subtitle={hint}
              onPress={() => {
                onClose()
                onSelect(option)
              }}
            />
          ))}
      </View>
    </Sheet>
  )
}

// Rows bring their own margin.
const styles = StyleSheet.create({ rows: { marginHorizontal: -space.l } })
