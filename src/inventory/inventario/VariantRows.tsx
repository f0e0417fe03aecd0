import { StyleSheet, View } from 'react-native'
import { useLive } from '../../database'
import { variantOptions } from '../../database/tables'
import { Amount, bold, Divider, IconButton, Loading, space, Text, useTones } from '../../ui'
import { sortVariants } from '../sortVariants'
import { itemStatus } from '../stockStatus'
import { type Card, queryVariants, type Variant } from './inventarioQueries'
import type { CardSettings } from './ProductoCard'

interface VariantRowsProps {
  item: Card
  /** Read together: cards that are open at once share one query. */
  neighbours: string[]
  settings: CardSettings
  onEdit: (id: string) => void
}

/** The variants of a product, in the order of its options. */
export function VariantRows({ item, neighbours, settings, onEdit }: VariantRowsProps) {
  const { data } = useLive(queryVariants(neighbours, settings.tiendaId, settings.filters), { keep: true })
  if (!data) return <Loading />
  const own = data.filter(({ parentId }) => parentId === item.id)
  return sortVariants(own, variantOptions(item.options)).map((variant) => (
    <VariantRow key={variant.id} variant={variant} settings={settings} onEdit={onEdit} />
  ))
}

interface VariantRowProps {
  variant: Variant
  settings: CardSettings
  onEdit: (id: string) => void
}

function VariantRow({ variant, settings, onEdit }: VariantRowProps) {
  const { id, nombre, attributesSummary, codigoBarras, precioPublico, isFound } = variant
  const { primary } = useTones()
  const name = attributesSummary || nombre
  const status = itemStatus(variant)
  return (
    <View style={isFound && { backgroundColor: primary.fill }}>
      <Divider />
      <View style={styles.row}>
        <View style={styles.words}>
          <Text
            variant="titleSmall"
            color={isFound ? 'primary' : 'text'}
            numberOfLines={1}
            style={isFound && bold}
          >
            {name}
          </Text>
          <Text variant="bodySmall" color="textSecondary" numberOfLines={1}>
            SKU: {codigoBarras || 'S/C'}
          </Text>
        </View>
        <View style={styles.numbers}>
          <Amount value={precioPublico} />
          <Text variant="labelMedium" color={status.color}>
            {status.count === undefined ? '...' : status.count === '∞' ? '∞' : `${status.count} Un.`}
          </Text>
        </View>
        {settings.canEdit && (
          <IconButton icon="pencil-outline" label={`Editar ${name}`} onPress={() => onEdit(id)} />
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 64,
    paddingLeft: space.l,
    paddingRight: space.xs,
    paddingVertical: space.s,
  },
  words: { flex: 1 },
  numbers: { alignItems: 'flex-end' },
})
