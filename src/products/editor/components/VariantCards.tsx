import { memo, useCallback } from 'react'
import { StyleSheet, View } from 'react-native'
import { variantSummary } from '../../../database/tables'
import { useScannerStore } from '../../../inventory/useScannerStore'
import {
  AmountField,
  Card,
  confirm,
  Icon,
  IconButton,
  NumberField,
  Picture,
  radius,
  space,
  Text,
  TextField,
  Touch,
  useFormFields,
  usePick,
  useTheme,
} from '../../../ui'
import { navigate } from '../../../ui/navigation'
import { askWithKits } from '../../kits/kitsOf'
import { pickPhoto } from '../../pickPhoto'
import { variantField } from '../checkForm'
import { type ItemForm, sharedPrice, type VariantEntry, withoutVariants } from '../itemForm'
import type { ChangeForm } from '../useProductoLogic'
import { Beside } from './Beside'

interface VariantCardsProps {
  form: ItemForm
  change: ChangeForm
  drawn: number
  readOnly: boolean
  stockLabel: string
}

/** The variants of a product: each has its own code, price, stock and photo. */
export function VariantCards({ form, change, drawn, readOnly, stockLabel }: VariantCardsProps) {
  const { variants, imagenUri, isStockIlimitado } = form
  const changeEntry = useCallback(
    (index: number, changes: Partial<VariantEntry>) =>
      change(({ variants }) => ({
        variants: variants.map((entry, place) => (place === index ? { ...entry, ...changes } : entry)),
      })),
    [change],
  )
  const remove = useCallback(
    async (index: number, id?: string) => {
      const question = '¿Estás seguro de que deseas eliminar esta variante?'
      const isSure = await confirm('Eliminar Variante', id ? await askWithKits(question, [id]) : question, {
        action: 'Eliminar',
        harmful: true,
      })
      if (!isSure) return
      change((form) => {
        const others = form.variants.filter((_, place) => place !== index)
        return others.length ? { variants: others } : withoutVariants(form)
      })
    },
    [change],
  )
  if (!variants.length) return null
  return (
    <>
      <Text variant="titleLarge" role="heading" style={styles.title}>
        Variantes Generadas ({variants.length})
      </Text>
      {variants.slice(0, drawn).map((entry, index) => (
        <VariantCard
          key={entry.id ?? variantSummary(entry.attributes)}
          entry={entry}
          index={index}
          readOnly={readOnly}
          stockLabel={stockLabel}
          remove={remove}
          change={changeEntry}
          parentPhoto={imagenUri}
          parentPrice={sharedPrice(form)}
          isUnlimited={isStockIlimitado || !!entry.isStockIlimitado}
        />
      ))}
    </>
  )
}

interface VariantCardProps {
  entry: VariantEntry
  index: number
  change: (index: number, changes: Partial<VariantEntry>) => void
  remove: (index: number, id?: string) => void
  readOnly: boolean
  stockLabel: string
  parentPhoto: string | null
  parentPrice: number | undefined
  isUnlimited: boolean
}

/** A hundred of them stand on one page: only the one that is typed into may be drawn anew. */
const VariantCard = memo((props: VariantCardProps) => {
  const { entry, index, readOnly, stockLabel, isUnlimited, parentPhoto, parentPrice } = props
  const change = (changes: Partial<VariantEntry>) => props.change(index, changes)
  const name = variantSummary(entry.attributes)
  const at = useFormFields()
  const scan = () => {
    useScannerStore.getState().setOnScanSuccess((codigoBarras) => change({ codigoBarras }))
    navigate('BarcodeScanner')
  }
  return (
    <Card padded style={styles.card}>
      <View style={styles.head}>
        <VariantPhoto
          name={name}
          photo={entry.imagenUri}
          parentPhoto={parentPhoto}
          onChange={readOnly ? undefined : (imagenUri) => change({ imagenUri })}
        />
        <Text variant="titleMedium" style={styles.grow}>
          {name}
        </Text>
        {!readOnly && (
          <IconButton
            icon="trash-can-outline"
            label={`Eliminar ${name}`}
            color="danger"
            onPress={() => props.remove(index, entry.id)}
          />
        )}
      </View>
      <TextField
        label="Código / SKU"
        placeholder="Código de barras"
        value={entry.codigoBarras}
        onChangeText={(codigoBarras) => change({ codigoBarras })}
        editable={!readOnly}
        autoCapitalize="none"
        action={
          readOnly ? undefined : { icon: 'barcode-scan', label: `Escanear código de ${name}`, onPress: scan }
        }
      />
      <Beside>
        <AmountField
          {...at(variantField(index, 'precio'))}
          label="Precio Público"
          value={entry.precio}
          valueWhenEmpty={parentPrice}
          onChange={(precio) => change({ precio })}
          editable={!readOnly}
        />
        {isUnlimited ? (
          <TextField label={stockLabel} value="∞" editable={false} />
        ) : (
          <NumberField
            {...at(variantField(index, 'stockInicial'))}
            pieces
            label={stockLabel}
            value={entry.stockInicial}
            onChange={(stockInicial) => change({ stockInicial })}
            editable={!readOnly}
          />
        )}
      </Beside>
    </Card>
  )
})

interface VariantPhotoProps {
  name: string
  photo: string | null
  parentPhoto: string | null
  onChange?: (photo: string | null) => void
}

/** Pale while it is that of the whole product. */
function VariantPhoto({ name, photo, parentPhoto, onChange }: VariantPhotoProps) {
  const { colors } = useTheme()
  const pick = usePick(async () => {
    const picked = await pickPhoto('Seleccionar Imagen de Variante', 'Quitar foto personalizada')
    if (picked !== undefined) onChange?.(picked)
  })
  const square = [styles.photo, { backgroundColor: colors.background }]
  return (
    <View>
      <Touch onPress={pick} disabled={!onChange} aria-label={`Foto de ${name}`}>
        <Picture uri={photo ?? parentPhoto} style={[square, !photo && styles.pale]}>
          <View style={square}>
            <Icon name={onChange ? 'camera-plus-outline' : 'package-variant-closed'} color="textSecondary" />
          </View>
        </Picture>
      </Touch>
    </View>
  )
}

const styles = StyleSheet.create({
  title: { marginTop: space.m },
  card: { gap: space.m },
  head: { flexDirection: 'row', alignItems: 'center', gap: space.m, marginRight: -space.s },
  grow: { flex: 1 },
  photo: {
    width: 56,
    height: 56,
    borderRadius: radius.field,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pale: { opacity: 0.5 },
})
