import { memo, type Ref, useImperativeHandle, useMemo, useRef } from 'react'
import { StyleSheet, type TextInput, View } from 'react-native'
import { useLive } from '../database'
import type { Producto, Servicio } from '../database/tables'
import { ProductRow } from '../inventory/catalogue/ProductRow'
import { pickByBarcode } from '../inventory/catalogue/pickByBarcode'
import { queryCatalogue } from '../inventory/catalogue/queryCatalogue'
import { IconButton, SearchField, SecondAction, space, Text } from '../ui'
import { List } from '../ui/lists/List'
import { MoreHits } from '../ui/lists/MoreHits'
import { isLongCode } from '../ui/scanning/scans'
import { useTypingGoesTo } from '../ui/scanning/useTypingGoesTo'

interface ProductFinderProps {
  tiendaId: string
  text: string
  onChangeText: (text: string) => void
  placeholder: string
  /** `text` is what stood in the search when the item was picked: more may be typed before it is in the cart. */
  onPick: (item: Producto | Servicio, text?: string) => void
  onScan?: () => void
  /** A barcode was typed. */
  onCode?: (code: string) => void
  onCreateProduct?: () => void
  onCreateVariant?: () => void
  /** Shows "Nuevo Producto" beside the field, too: what is bought is often new. */
  expectsNew?: boolean
  /** Leaves out services, which have no stock. Kits are found: `onPick` says why they can't be added. */
  onlyGoods?: boolean
  /** Leaves out products without a count, too. */
  onlyCounted?: boolean
  /** Goods come back: finds what was deleted since it was sold, too. */
  returned?: boolean
  /** In place of the price to the public; `null` shows none. */
  priceOf?: (item: Producto | Servicio) => number | null
  /** Space on the left and right of the field and its results. */
  margin: number
  ref?: Ref<TextInput>
}

/** So many hits are shown: whoever doesn't find it among them types on. */
const SHOWN = 15
/** Up to this stock it is shown in red. */
const FEW = 10

/** Finds what is sold while its name or code is typed. */
export const ProductFinder = memo(function ProductFinder(props: ProductFinderProps) {
  const { tiendaId, text, onChangeText, placeholder, onPick, onScan, onCode, margin, ref } = props
  const {
    onCreateProduct,
    onCreateVariant,
    expectsNew,
    onlyGoods = false,
    onlyCounted = false,
    returned,
    priceOf,
  } = props
  const field = useRef<TextInput>(null)
  useImperativeHandle(ref, () => field.current!)
  useTypingGoesTo(field)
  const sought = text.trim()
  const { data, error, retry } = useLive(
    sought
      ? queryCatalogue({
          text: sought,
          tiendaId,
          // One more than is shown tells whether there are more.
          limit: SHOWN + 1,
          services: !onlyGoods,
          unlimited: !onlyCounted,
          returned,
        })
      : undefined,
    { keep: true },
  )
  const hits = useMemo(() => data?.slice(0, SHOWN), [data])
  // Enter picks the product whose code was typed. Any other text stays, with its hits.
  const takeCode = async () => {
    if (onCode && isLongCode(sought)) {
      onChangeText('')
      return onCode(sought)
    }
    const found = await pickByBarcode(sought, returned ? tiendaId : undefined)
    if (found) onPick(found, text)
  }
  return (
    <>
      <View style={[styles.search, { paddingTop: margin, paddingHorizontal: margin }]}>
        <SearchField
          ref={field}
          value={text}
          onChangeText={onChangeText}
          placeholder={placeholder}
          onScan={onScan}
          onSubmitEditing={takeCode}
          submitBehavior="submit"
          autoFocus
          style={styles.field}
        />
        {expectsNew && onCreateProduct && (
          <IconButton icon="plus" label="Nuevo Producto" color="primary" filled onPress={onCreateProduct} />
        )}
      </View>
      {sought ? (
        <List
          items={hits}
          error={error}
          onRetry={retry}
          margin={margin}
          full
          inset={80}
          topKey={sought}
          empty={{ icon: 'magnify', title: 'No se encontraron productos' }}
          footer={
            (data && data.length > SHOWN && <MoreHits />) ||
            (data?.length === 0 && (
              <View style={styles.create}>
                {onCreateProduct && (
                  <SecondAction
                    icon="plus"
                    color="primary"
                    label="Crear Producto"
                    onPress={onCreateProduct}
                  />
                )}
                {onCreateVariant && (
                  <SecondAction
                    icon="layers-plus"
                    color="primary"
                    label="Crear Variante"
                    onPress={onCreateVariant}
                  />
                )}
              </View>
            ))
          }
          renderItem={(found) => (
            <ProductRow
              found={found}
              price={priceOf?.(found.producto ?? found.servicio)}
              lowStock={FEW}
              onPress={() => onPick(found.producto ?? found.servicio, text)}
            />
          )}
        />
      ) : (
        <Text color="textSecondary" style={styles.hint}>
          Escribe el nombre o código de barras...
        </Text>
      )}
    </>
  )
})

const styles = StyleSheet.create({
  search: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  field: { flex: 1 },
  create: { gap: space.m },
  hint: { padding: space.xxl, textAlign: 'center' },
})
