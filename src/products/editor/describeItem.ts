import {
  AttributeKey,
  isReservedAttribute,
  type Producto,
  type Servicio,
  type Ubicacion,
  UNLIMITED_STOCK,
  variantOptions,
} from '../../database/tables'
import { sortVariants } from '../../inventory/sortVariants'
import type { locationTree } from '../../inventory/ubicaciones/locationTree'
import {
  type Attributes,
  completeOptions,
  readVariantValues,
  valuesInSummary,
} from '../variants/variantValues'
import type { ItemForm, VariantEntry } from './itemForm'
import type { LoadedItem } from './loadItem'

interface Store {
  tiendaId: string
  /** Its storage locations. */
  places: ReturnType<typeof locationTree<Ubicacion>>
}

interface Surroundings extends Store {
  /** The parent of a variant, the variants of any other product. */
  family: readonly Producto[]
  tipoNegocio: string | null | undefined
  /** By the ids of the product and its family, as is the stock. */
  attributes: ReadonlyMap<string, Attributes>
  stock: ReadonlyMap<string, number>
  /** The ids of its locations in all stores. */
  shelves: readonly string[]
  /** Its category says so. */
  isBible: boolean
}

export const describeServicio = (item: Servicio, { tiendaId, places }: Store): LoadedItem => ({
  item,
  isService: true,
  tiendaId,
  form: { ...commonFields(item), productLocations: rowsOf([item.ubicacionId], places) },
  context: { options: [], tipoNegocio: null },
  children: new Map(),
})

export function describeProducto(item: Producto, around: Surroundings): LoadedItem {
  const { tiendaId, places, family, tipoNegocio, stock, shelves, isBible } = around
  const parentProduct = item.parentId ? family[0] : undefined
  const children = item.parentId ? [] : family
  const attributesOf = (producto?: Producto) => around.attributes.get(producto?.id ?? '') ?? {}
  const own = attributesOf(item)

  const list = variantOptions(attributesOf(parentProduct ?? item)[AttributeKey.variantOptions])
  const read = (variant: Producto) => {
    const found = readVariantValues(attributesOf(variant), { options: list, tipoNegocio })
    return found.keys.length ? found : { ...found, values: valuesInSummary(variant.attributesSummary, list) }
  }
  const options = completeOptions(
    list,
    children.map((variant) => read(variant).values),
  )
  const variants = children.map((variant): VariantEntry => {
    const isStockIlimitado = attributesOf(variant)[AttributeKey.stockIlimitado] === 'true'
    return {
      id: variant.id,
      attributes: read(variant).values,
      codigoBarras: variant.codigoBarras ?? '',
      precio: ownAmount(variant.precioPublico, item.precioPublico),
      precioCompra: ownAmount(variant.precioCompraPromedio || undefined, item.precioCompraPromedio),
      stockInicial: countable(stock.get(variant.id)),
      isStockIlimitado,
      marca: variant.marcaId && variant.marcaId !== item.marcaId ? variant.marcaId : undefined,
      imagenUri: hasPhotoOf(variant, item) ? null : photoOf(variant),
    }
  })

  const attributes = Object.fromEntries(Object.entries(own).filter(([key]) => !isReservedAttribute(key)))
  if (isBible || BIBLE_FIELDS.some((key) => attributes[key])) attributes.es_contenido_religioso = 'true'
  const stockMinimo = Number.parseFloat(own[AttributeKey.stockMinimo] ?? '')
  return {
    item,
    isService: false,
    tiendaId,
    parentProduct,
    context: { options, tipoNegocio },
    children: new Map(
      children.map((producto) => [producto.id, { producto, valueKeys: read(producto).keys }]),
    ),
    form: {
      ...commonFields(item),
      // A product with variants may still have a code, from a file or from before: new variants must not get it.
      codigoBarras: children.length ? '' : (item.codigoBarras ?? ''),
      storedPrecio: item.precioPublico,
      storedPrecioCompra: item.precioCompraPromedio ?? undefined,
      imagenUri: photoOf(item) ?? (parentProduct ? photoOf(parentProduct) : null),
      stock: countable(stock.get(item.id)),
      stockMinimo: Number.isFinite(stockMinimo) ? stockMinimo : undefined,
      isStockIlimitado: own[AttributeKey.stockIlimitado] === 'true',
      // A variant has what its product has until it says otherwise.
      useStockMinimo:
        (own[AttributeKey.useStockMinimo] ?? attributesOf(parentProduct)[AttributeKey.useStockMinimo]) !==
        'false',
      attributes,
      options: children.length ? options : [],
      variants: sortVariants(variants, options),
      productLocations: rowsOf(shelves, places),
    },
  }
}

/** The price or cost of a variant; nothing if it equals that of its product, which the variant follows then. */
const ownAmount = (amount: number | undefined, ofProduct: number | null) =>
  amount === (ofProduct ?? 0) ? undefined : amount

/** A book that has one of these is a Bible, whatever its category. */
const BIBLE_FIELDS = ['version_biblica', 'denominacion', 'tamano_letra', 'tipo_pasta']

/** The fields that a column holds, and the others as they are without attributes, variants and places. */
const commonFields = (item: Producto | Servicio): ItemForm => ({
  nombre: item.nombre,
  descripcion: item.descripcion ?? '',
  codigoBarras: item.codigoBarras ?? '',
  precio: item.precioPublico,
  precioCompra: item.precioCompraPromedio ?? undefined,
  imagenUri: photoOf(item),
  selectedCategoria: item.categoriaId || null,
  selectedTipoArticulo: item.tipoArticuloId || null,
  selectedMarca: item.marcaId || null,
  selectedProveedor: item.proveedorId || null,
  isStockIlimitado: false,
  useStockMinimo: true,
  attributes: {},
  options: [],
  variants: [],
  productLocations: [],
})

const photoOf = ({ imagenUrl, imagenLocalUri }: Producto | Servicio) => imagenUrl || imagenLocalUri || null

const hasPhotoOf = (variant: Producto, parent: Producto) =>
  (['imagenUrl', 'imagenLocalUri'] as const).some(
    (column) => variant[column] && variant[column] === parent[column],
  )

/** The stock that a form shows: nothing if it is unlimited. */
const countable = (stock: number | undefined) =>
  stock !== undefined && stock < UNLIMITED_STOCK ? stock : undefined

/** The rows of the form for these locations. Those of other stores are left out. */
const rowsOf = (ids: readonly (string | null)[], places: Store['places']) =>
  [...new Set(ids)].flatMap((id) => (places.find(id) ? { id: id!, path: places.path(id) } : []))
