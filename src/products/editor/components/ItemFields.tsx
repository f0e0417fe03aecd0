import { StackActions, useNavigation } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import { db, useLive } from '../../../database'
import { queryConfiguracion, queryEmpresa } from '../../../database/records/businessRecords'
import { businessSettings } from '../../../database/tables'
import { getProductFields } from '../../../inventory/productFields'
import { useScannerStore } from '../../../inventory/useScannerStore'
import { formatMoney } from '../../../lib/money'
import { usePermissions } from '../../../session/business/permissions'
import { useWorkplace } from '../../../session/business/workplace'
import {
  AmountField,
  Notice,
  SecondAction,
  Strong,
  space,
  TextField,
  useFormFields,
  useIsWide,
} from '../../../ui'
import { navigate } from '../../../ui/navigation'
import { useClassification } from '../classification'
import { hasVariants, otherVariantCost, withPrice } from '../itemForm'
import { describePriceChanges } from '../priceChanges'
import type { ProductoLogic } from '../useProductoLogic'
import { AttributeFields } from './AttributeFields'
import { Beside } from './Beside'
import { ClassificationField } from './ClassificationField'
import { LocationLinks } from './LocationLinks'
import { PhotoArea } from './PhotoArea'
import { StockFields } from './StockFields'
import { VariantSection } from './VariantSection'

interface ItemFieldsProps {
  logic: ProductoLogic
  /** So many variants are drawn so far. */
  drawnVariants: number
  readOnly: boolean
  newOption?: string
  busyWhile: <T>(work: () => Promise<T>) => Promise<T>
}

/** All that is known of an item. */
export function ItemFields({ logic, drawnVariants, readOnly, newOption, busyWhile }: ItemFieldsProps) {
  const { form, change, isService, loaded, mode, handleCategoriaChange } = logic
  const { precios_compra_ver } = usePermissions()
  const isWide = useIsWide()
  const records = useClassification(form.selectedCategoria, {
    tipo: form.selectedTipoArticulo,
    marca: form.selectedMarca,
  })
  const ownerId = useWorkplace()?.ownerId ?? ''
  const { data: empresa } = useLive(queryEmpresa(db, ownerId))
  const { data: settings } = useLive(queryConfiguracion(db, ownerId))
  const { fields, hideMarca } = getProductFields(
    empresa?.[0]?.tipoNegocio,
    form.attributes.es_contenido_religioso === 'true',
  )
  const at = useFormFields()
  const scan = () => {
    useScannerStore.getState().setOnScanSuccess((codigoBarras) => change({ codigoBarras }))
    navigate('BarcodeScanner')
  }
  const editable = !readOnly
  const belongsToCategory = { categoriaId: form.selectedCategoria, readOnly }
  const parent = loaded?.parentProduct
  const variantCost = otherVariantCost(form)
  return (
    <View style={styles.fields}>
      {parent && <ParentBanner id={parent.id} nombre={parent.nombre} />}
      <View style={isWide && styles.beside}>
        <View style={isWide && styles.photo}>
          <PhotoArea
            photo={form.imagenUri}
            onChange={readOnly ? undefined : (imagenUri) => change({ imagenUri })}
          />
        </View>
        <View style={[styles.fields, isWide ? styles.grow : styles.below]}>
          <TextField
            {...at('nombre')}
            label="Nombre del Artículo"
            placeholder="Introduce el nombre del artículo"
            value={form.nombre}
            onChangeText={(nombre) => change({ nombre })}
            editable={editable}
            // The whole name, where nothing can be typed that would break it.
            multiline={readOnly}
          />
          <Beside>
            {precios_compra_ver && (
              <AmountField
                {...at('precioCompra')}
                label="Precio de Compra"
                value={form.precioCompra}
                hint={
                  variantCost ? `Sus variantes cuestan ${formatMoney(variantCost)} en promedio.` : undefined
                }
                onChange={(precioCompra) => change({ precioCompra })}
                editable={editable}
              />
            )}
            <AmountField
              {...at('precio')}
              label="Precio Público"
              value={form.precio}
              onChange={(precio) => change((form) => withPrice(form, precio))}
              editable={editable}
            />
          </Beside>
          {editable &&
            describePriceChanges(loaded?.form, form).map((change) => (
              <Notice key={change} icon="tag-outline">
                {change}
              </Notice>
            ))}
          {!hasVariants(form) && (
            <TextField
              label="Código de Barras"
              placeholder="Escanea o introduce el código"
              value={form.codigoBarras}
              onChangeText={(codigoBarras) => change({ codigoBarras })}
              editable={editable}
              autoCapitalize="none"
              autoCorrect={false}
              action={
                editable ? { icon: 'barcode-scan', label: 'Escanear código', onPress: scan } : undefined
              }
            />
          )}
        </View>
      </View>
      {!isService && (
        <StockFields
          form={form}
          change={change}
          readOnly={readOnly}
          inheritedMinimum={businessSettings(settings?.[0]).stockMinimoGeneral}
          isPurchase={logic.isPurchase}
          wasUnlimited={loaded?.form.isStockIlimitado ?? false}
        />
      )}
      <TextField
        label="Descripción"
        placeholder="Añade una descripción (opcional)"
        value={form.descripcion}
        onChangeText={(descripcion) => change({ descripcion })}
        editable={editable}
        multiline
      />
      <ClassificationField
        kind="categorias"
        records={records.categorias}
        value={form.selectedCategoria}
        onChange={handleCategoriaChange}
        readOnly={readOnly}
      />
      <ClassificationField
        kind="tipos"
        records={records.tipos}
        value={form.selectedTipoArticulo}
        onChange={(selectedTipoArticulo) => change({ selectedTipoArticulo })}
        {...belongsToCategory}
      />
      {!hideMarca && (
        <ClassificationField
          kind="marcas"
          records={records.marcas}
          value={form.selectedMarca}
          onChange={(selectedMarca) => change({ selectedMarca })}
          {...belongsToCategory}
        />
      )}
      <ClassificationField
        kind="proveedores"
        records={records.proveedores}
        value={form.selectedProveedor}
        onChange={(selectedProveedor) => change({ selectedProveedor })}
        readOnly={readOnly}
      />
      <LocationLinks
        rows={form.productLocations}
        onChange={(move) => change(({ productLocations }) => ({ productLocations: move(productLocations) }))}
        isService={isService}
        readOnly={readOnly}
        busyWhile={busyWhile}
      />
      {!isService && !parent && (editable || hasVariants(form)) && (
        <VariantSection
          form={form}
          change={change}
          readOnly={readOnly}
          drawn={drawnVariants}
          stockLabel={logic.isPurchase ? 'Cantidad' : mode === 'create' ? 'Stock Inicial' : 'Stock'}
          newOption={newOption}
        />
      )}
      {!isService && fields.length > 0 && (
        <AttributeFields
          fields={fields}
          attributes={form.attributes}
          setAttribute={(key, value) =>
            change(({ attributes }) => ({ attributes: { ...attributes, [key]: value } }))
          }
          readOnly={readOnly}
        />
      )}
    </View>
  )
}

/** On the page of a variant: the way to the product that it belongs to. */
function ParentBanner({ id, nombre }: { id: string; nombre: string }) {
  const navigation = useNavigation()
  return (
    <View style={styles.banner}>
      <Notice icon="information-outline">
        Esta es una variante del producto principal: <Strong>{nombre}</Strong>
      </Notice>
      <SecondAction
        color="primary"
        label="Ver Producto Padre"
        // A second page of its own, to come back from.
        onPress={() => navigation.dispatch(StackActions.push('Producto', { productoId: id }))}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  fields: { gap: space.l },
  banner: { gap: space.s },
  beside: { flexDirection: 'row', gap: space.xl },
  photo: { width: 264 },
  grow: { flex: 1 },
  below: { marginTop: space.l },
})
