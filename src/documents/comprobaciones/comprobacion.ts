import { eq } from 'drizzle-orm'
import type { EditorKind } from '../../cart/editorKind'
import { addOnce, type SaleCartItem } from '../../cart/saleCart'
import { readCartItems } from '../../cart/storedItems'
import { type Draft, emptyDraft } from '../../cart/useDraft'
import { whyNoGoods } from '../../cart/whyNoGoods'
import { db } from '../../database'
import {
  AttributeKey,
  attributeOf,
  DocumentType,
  type Producto,
  productos,
  type Servicio,
} from '../../database/tables'
import { countTotals, withStockBefore } from '../../ledger/documents/countTotals'
import { type LoadedDocument, readDocument } from '../../ledger/documents/readDocument'
import { sumMoney } from '../../lib/money'
import { sumQuantities } from '../../lib/quantities'

export const COMPROBACION: EditorKind = {
  one: 'comprobación',
  many: 'comprobaciones',
  rights: { create: 'comprobaciones_crear', edit: 'comprobaciones_editar' },
  newTitle: 'Nueva Comprobación',
  nextLabel: 'Nuevo Conteo',
  editTitle: 'Editar Conteo',
  detailsTitle: 'Resumen de Conteo',
  clearTitle: 'Limpiar Conteo',
  searchLabel: 'Buscar producto a comprobar...',
  action: 'Guardar Comprobación',
  savedText: 'Comprobación guardada correctamente',
  refusalOf: async (item) => whyNoGoods(item) ?? (await whyNotCounted(item)),
}

async function whyNotCounted({ id, nombre }: Producto | Servicio) {
  const [row] = await db
    .select({ isUnlimited: attributeOf(productos.id, AttributeKey.stockIlimitado) })
    .from(productos)
    .where(eq(productos.id, id))
  if (row?.isUnlimited === 'true') return `"${nombre}" tiene stock ilimitado: no hay nada que contar.`
}

/** One product on the shelf. Its quantity is what somebody counted. */
export interface CountItem extends SaleCartItem {
  /** What should have been there when it was counted. */
  before: number
  /**
   * When somebody first typed what lies there, by the clock of this device. Missing where nobody did, and in a check that is
   * edited: its lines hold their moments.
   */
  countedAt?: number
}

export interface Comprobacion extends Draft {
  cartItems: readonly CountItem[]
}

export const emptyComprobacion: Comprobacion = { ...emptyDraft, cartItems: [] }

/** A stock check as its editor begins with it. */
export interface StoredComprobacion {
  loaded: LoadedDocument
  comprobacion: Comprobacion
}

/** What the editor of a stored check begins with, or `undefined` when it was deleted. */
export async function readStoredComprobacion(id: string): Promise<StoredComprobacion | undefined> {
  const loaded = await readDocument(db, id)
  if (loaded?.movimiento.tipoMovimiento !== DocumentType.comprobacion) return undefined
  const lines = await withStockBefore(db, loaded.movimiento, loaded.lines)
  const items = await readCartItems(loaded.lines)
  return {
    loaded,
    comprobacion: {
      cartItems: items.map((item, index) => ({ ...item, before: lines[index]!.before })),
      comments: loaded.movimiento.comentarios ?? '',
    },
  }
}

/** A product enters a check as if all were there. One that is there already stays as it was counted. */
export const addCounted = (
  items: readonly CountItem[],
  product: Producto | Servicio,
  before: number,
): readonly CountItem[] =>
  addOnce(items, product, { quantity: before, before, price: product.precioCompraPromedio ?? 0 })

/** What a product is worth to those who may know what it cost, and to all others. */
export const shownPrice = ({ price, product }: CountItem, seesCosts: boolean) =>
  seesCosts ? price : (product?.precioPublico ?? 0)

/** What a check comes to, at the prices that its reader may see. */
export function sumCounts(items: readonly CountItem[], seesCosts: boolean) {
  const priceOf = (item: CountItem) => shownPrice(item, seesCosts)
  const value = (quantityOf: (item: CountItem) => number) =>
    sumMoney(items.map((item) => quantityOf(item) * priceOf(item)))
  const units = (quantityOf: (item: CountItem) => number) => sumQuantities(items.map(quantityOf))
  return {
    expectedValue: value((item) => item.before),
    countedValue: value((item) => item.quantity),
    expectedUnits: units((item) => item.before),
    countedUnits: units((item) => item.quantity),
    difference: countTotals(
      items.map((item) => ({ cantidad: item.quantity, before: item.before, precioUnitario: priceOf(item) })),
    ).costoTotal,
  }
}
