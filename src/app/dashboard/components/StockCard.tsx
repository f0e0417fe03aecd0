import { StyleSheet, View } from 'react-native'
import { Card, Notice, Strong, space, Text, tabular } from '../../../ui'
import type { SeeAll } from '../seeAll'
import type { StockList } from '../stockSummary'

const kinds = {
  low: {
    title: 'Productos con bajo stock',
    color: 'orangeWarning',
    one: 'producto necesita reabastecimiento',
    many: 'productos necesitan reabastecimiento',
  },
  out: {
    title: 'Productos agotados',
    color: 'danger',
    one: 'producto está agotado',
    many: 'productos están agotados',
  },
} as const

interface StockCardProps {
  kind: keyof typeof kinds
  /** Missing until the stock is read. */
  stock?: StockList
  link: SeeAll
}

export function StockCard({ kind, stock, link }: StockCardProps) {
  const { title, one, many } = kinds[kind]
  const color = stock?.count === 0 ? 'success' : kinds[kind].color
  const words = ` ${stock?.count === 1 ? one : many}`
  return (
    <Card title={title} link={link} padded>
      <Notice color={color} busy={!stock}>
        <Strong>{stock?.count}</Strong>
        {words}
      </Notice>
      {!!stock?.newest.length && (
        <View style={styles.products}>
          {stock.newest.map(({ id, nombre, stock }) => (
            <View key={id} style={styles.product}>
              <Text variant="bodyMedium" numberOfLines={1} style={styles.name}>
                {nombre}
              </Text>
              <Text variant="labelMedium" style={tabular}>
                {stock} un.
              </Text>
            </View>
          ))}
        </View>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  products: { marginTop: space.s, marginBottom: -space.s },
  product: { flexDirection: 'row', alignItems: 'center', gap: space.m, height: 40 },
  name: { flex: 1 },
})
