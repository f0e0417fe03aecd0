import { StyleSheet, View } from 'react-native'
import { variantName, variantSummary } from '../../database/tables'
import { useScannerStore } from '../../inventory/useScannerStore'
import { counted } from '../../lib/text'
import { usePermissions } from '../../session/business/permissions'
import { AmountField, Card, Chip, Link, Notice, NumberField, Section, space, Text, TextField } from '../../ui'
import { navigate } from '../../ui/navigation'
import { Beside } from '../editor/components/Beside'
import { BOUGHT_PIECES } from '../editor/components/StockFields'
import type { LoadedItem } from '../editor/loadItem'
import {
  isFirst,
  optionOf,
  otherOptions,
  piecesForNew,
  proposedPrice,
  type VariantForm,
  valuesOf,
} from './variantForm'

interface VariantFieldsProps {
  parent: LoadedItem
  form: VariantForm
  change: (change: Partial<VariantForm>) => void
  /** The pieces are being bought: their number goes into the cart, and no stock is counted. */
  isPurchase: boolean
  /** Back to the products. */
  onChangeParent: () => void
}

/** What is asked of a new variant. */
export function VariantFields({ parent, form, change, isPurchase, onChangeParent }: VariantFieldsProps) {
  const { precios_compra_ver } = usePermissions()
  const { item } = parent
  const { options, stock, isStockIlimitado } = parent.form
  const isConversion = isFirst(parent)
  const scan = () => {
    useScannerStore.getState().setOnScanSuccess((codigoBarras) => change({ codigoBarras }))
    navigate('BarcodeScanner')
  }
  return (
    <>
      <View style={styles.parent}>
        <View style={styles.grow}>
          <Section>Producto contenedor</Section>
          <Text variant="titleMedium">{item.nombre}</Text>
        </View>
        <Link label="Cambiar" onPress={onChangeParent} />
      </View>
      {isConversion && (
        <Notice>
          Conversión a Grupo de Variantes{'\n'}
          <Text variant="bodySmall" color="primary">
            {isStockIlimitado || isPurchase
              ? 'Este producto no tenía variantes. Se convertirá en un contenedor padre.'
              : `Este producto no tenía variantes. Se convertirá en un contenedor padre. Puedes redistribuir el inventario actual (${counted(stock ?? 0, 'pza', 'pzas')}) entre la variante existente y la nueva.`}
          </Text>
        </Notice>
      )}
      <View>
        <TextField
          label="Tipo de Opción / Atributo"
          placeholder="Ej. Modelo, Color, Talla, Capacidad"
          value={form.optionName}
          onChangeText={(optionName) => change({ optionName })}
        />
        <Chips
          texts={options.map(({ name }) => name)}
          chosen={optionOf(parent, form.optionName)?.name}
          onPick={(optionName) => change({ optionName })}
        />
      </View>
      {isConversion && (
        <Card title="Variante 1 (Inventario Existente)" padded>
          <View style={styles.fields}>
            <TextField
              label="Nombre de la Variante Existente"
              required
              placeholder="Ej. Blanco, Estándar, Original, 128GB"
              value={form.existing}
              onChangeText={(existing) => change({ existing })}
            />
            {!isStockIlimitado && !isPurchase && (
              <NumberField
                label="Stock Asignado a esta Variante"
                hint={`Total previo: ${counted(stock ?? 0, 'pza', 'pzas')}`}
                pieces
                value={form.kept}
                onChange={(kept) => change({ kept, stock: piecesForNew(stock, kept), isSplit: true })}
              />
            )}
          </View>
        </Card>
      )}
      <Card title={isConversion ? 'Variante 2 (Nueva Variante)' : undefined} padded>
        <View style={styles.fields}>
          <TextField
            label={isConversion ? 'Nombre de la Nueva Variante' : 'Valor de la Variante'}
            required
            placeholder="Ej. Negro, 13 Pro Max, 256GB, XL"
            value={form.value}
            onChangeText={(value) => change({ value })}
            autoFocus={!isConversion}
            hint={
              form.value.trim()
                ? `Nombre resultante: ${variantName(item.nombre, variantSummary(valuesOf(parent, form)))}`
                : undefined
            }
          />
          {otherOptions(parent, form.optionName).map(({ name, values }) => (
            <View key={name}>
              <TextField
                label={name}
                required
                value={form.others[name] ?? ''}
                onChangeText={(text) => change({ others: { ...form.others, [name]: text } })}
              />
              <Chips
                texts={values}
                chosen={form.others[name]}
                onPick={(value) => change({ others: { ...form.others, [name]: value } })}
              />
            </View>
          ))}
          {!isStockIlimitado && (
            <NumberField
              label={
                isPurchase
                  ? 'Cantidad'
                  : isConversion
                    ? 'Stock Asignado a la Nueva Variante'
                    : 'Stock Inicial'
              }
              hint={isPurchase ? BOUGHT_PIECES : undefined}
              pieces
              value={form.stock}
              onChange={(stock) => change({ stock, isSplit: false })}
            />
          )}
          <TextField
            label="Código de Barras (Opcional)"
            placeholder="Escanear o ingresar código"
            value={form.codigoBarras}
            onChangeText={(codigoBarras) => change({ codigoBarras })}
            autoCapitalize="none"
            autoCorrect={false}
            action={{ icon: 'barcode-scan', label: 'Escanear código', onPress: scan }}
          />
          <Beside>
            <AmountField
              label="Precio Público"
              required
              value={form.precio}
              valueWhenEmpty={proposedPrice(parent, form)}
              onChange={(precio) => change({ precio })}
            />
            {precios_compra_ver && (
              <AmountField
                label="Precio Compra"
                value={form.precioCompra}
                onChange={(precioCompra) => change({ precioCompra })}
              />
            )}
          </Beside>
        </View>
      </Card>
    </>
  )
}

interface ChipsProps {
  texts: readonly string[]
  chosen: string | undefined
  onPick: (text: string) => void
}

/** What the product has already, to tap in place of typing it. */
const Chips = ({ texts, chosen, onPick }: ChipsProps) => (
  <View style={styles.chips}>
    {texts.map((text) => (
      <Chip key={text} label={text} selected={text === chosen} onPress={() => onPick(text)} />
    ))}
  </View>
)

const styles = StyleSheet.create({
  parent: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  grow: { flex: 1 },
  fields: { gap: space.l },
  chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s },
})
