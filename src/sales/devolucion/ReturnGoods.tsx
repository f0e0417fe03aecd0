import { StyleSheet, View } from 'react-native'
import { PriceField } from '../../cart/PriceField'
import { lacksPrice, nameOf, type SaleCartItem } from '../../cart/saleCart'
import { useChosenVariants } from '../../cart/useChosenVariants'
import { withoutPrice } from '../../cart/WithoutPrice'
import { formatDocumentNumber, type Producto, type Servicio } from '../../database/tables'
import { formatDate } from '../../lib/dates'
import { formatMoney } from '../../lib/money'
import {
  Amount,
  Card,
  Divider,
  IconButton,
  QuantityField,
  SecondAction,
  Segments,
  space,
  Text,
} from '../../ui'
import { availableOf, partOf, type ReturnCartItem } from './devolucion'
import type { DevolucionLogic } from './useDevolucionLogic'

interface GoodsProps {
  devolucion: DevolucionLogic
  onAdd: () => void
}

export const ReturnItems = ({ devolucion, onAdd }: GoodsProps) => (
  <Card title="1. Productos a Devolver" link={{ label: 'Añadir Otro', onPress: onAdd }}>
    {devolucion.cartItems.map((item) => (
      <View key={item.line.id}>
        <Divider />
        <ReturnItem item={item} devolucion={devolucion} />
      </View>
    ))}
  </Card>
)

/** Whether an article was deleted, and its pieces with it: those of a size that was taken away are its product's. */
const isUncounted = (item: Producto | Servicio) => item.isDeleted && !('unidoEn' in item && item.unidoEn)

function ReturnItem({ item, devolucion }: { item: ReturnCartItem; devolucion: DevolucionLogic }) {
  const { product, line, quantity, isSellable } = item
  const value = devolucion.values.get(line.id) ?? 0
  const most = availableOf(line)
  return (
    <View style={styles.item}>
      <Head
        name={product.nombre}
        second={[
          line.componentes,
          partOf(line),
          `Venta ${formatDocumentNumber(line.venta)} • ${formatDate(line.venta.fecha)}`,
          isUncounted(product) && 'Eliminado del catálogo: sus piezas ya no se cuentan.',
        ]
          .filter(Boolean)
          .join('\n')}
        onRemove={() => devolucion.removeReturnItem(line.id)}
      />
      <Segments
        label="Destino de Stock:"
        tabs={[
          { value: 'sellable', label: 'Vendible', icon: 'package-variant-closed' },
          { value: 'lost', label: 'Pérdida/Defectuoso', icon: 'package-variant-remove' },
        ]}
        value={isSellable ? 'sellable' : 'lost'}
        onChange={(value) => devolucion.setSellable(line.id, value === 'sellable')}
      />
      <View style={styles.line}>
        <View>
          <QuantityField
            label={`Cantidad de ${product.nombre}`}
            value={quantity}
            min={Math.min(1, most)}
            max={most}
            onChange={(quantity) => devolucion.setReturnQuantity(line.id, quantity)}
          />
          <Text variant="bodySmall" color="textSecondary">{`(Máx: ${most})`}</Text>
        </View>
        <View style={styles.numbers}>
          <Text variant="bodySmall" color="textSecondary">{`${formatMoney(value / quantity)} c/u`}</Text>
          <Amount value={-value} color="danger" />
        </View>
      </View>
    </View>
  )
}

export const ExchangeItems = ({ devolucion, onAdd }: GoodsProps) => (
  <Card title="2. Artículos a Entregar (Cambio Físico)">
    {devolucion.exchangeItems.map((item) => (
      <View key={item.productId}>
        <Divider />
        <ExchangeItem item={item} devolucion={devolucion} />
      </View>
    ))}
    <View style={styles.item}>
      {!devolucion.exchangeItems.length && (
        <Text variant="bodySmall" color="textSecondary">
          Ningún artículo de cambio agregado. (Solo devolución de stock/dinero).
        </Text>
      )}
      <SecondAction icon="magnify" color="primary" label="Buscar" onPress={onAdd} />
    </View>
  </Card>
)

function ExchangeItem({ item, devolucion }: { item: SaleCartItem; devolucion: DevolucionLogic }) {
  const { productId, quantity, price } = item
  const name = nameOf(item)
  return (
    <View style={styles.item}>
      <Head
        name={name}
        second={useChosenVariants(item)}
        onRemove={() => devolucion.removeExchangeItem(productId)}
      />
      <View style={styles.line}>
        <QuantityField
          label={`Cantidad de ${name}`}
          value={quantity}
          min={1}
          onChange={(quantity) => devolucion.setExchangeQuantity(productId, quantity)}
        />
        <View style={styles.price}>
          <PriceField
            name={name}
            price={price}
            onChange={(price, isRestored) => devolucion.setExchangePrice(productId, price, isRestored)}
          />
        </View>
      </View>
      <View style={styles.total}>
        {lacksPrice(item) ? withoutPrice : <Amount value={price * quantity || 0} signed />}
      </View>
    </View>
  )
}

const Head = ({ name, second, onRemove }: { name: string; second?: string; onRemove: () => void }) => (
  <View style={styles.head}>
    <View style={styles.words}>
      <Text variant="titleSmall">{name}</Text>
      {!!second && (
        <Text variant="bodySmall" color="textSecondary">
          {second}
        </Text>
      )}
    </View>
    <IconButton icon="delete" color="danger" label={`Quitar ${name}`} onPress={onRemove} />
  </View>
)

const styles = StyleSheet.create({
  item: { gap: space.m, padding: space.l },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: space.s, marginRight: -space.m },
  words: { flex: 1, paddingTop: space.m },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: space.m },
  numbers: { alignItems: 'flex-end' },
  price: { width: 140 },
  total: { alignItems: 'flex-end' },
})
