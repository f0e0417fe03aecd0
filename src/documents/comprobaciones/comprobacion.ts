import { eq } from 'drizzle-orm'
import type { EditorKind } from '../../cart/editorKind'
import { addOnce, type SaleCartItem } from '../../cart/saleCart'
import { readCartItems } from '../../cart/storedItems'
import { type Draft, emptyDraft } from '../../cart/useDraft'
import { whyNoGoods } from '../../cart/whyNoGoods'
import { db } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import {
  AttributeKey,
  attributeOf,
  DocumentType,
  type Producto,
  productos,
  type Servicio,
  UNLIMITED_STOCK,
} from '../../database/tables'
import { countTotals, withStockBefore } from '../../ledger/documents/countTotals'
import { type LoadedDocument, readDocument } from '../../ledger/documents/readDocument'
import { sumMoney } from '../../lib/money'
import { roundQuantity, sumQuantities } from '../../lib/quantities'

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

/** One product of a stock check. Its quantity is what somebody counted. */
export interface CountItem extends SaleCartItem {
  /** The stock that was expected just before it was counted. */
  before: number
  /** It was counted when its check was saved: another number only corrects that one, and holds for the same moment. */
  isCounted?: boolean
  /**
   * The moment for which its quantity holds, by the clock of this device: when that was typed. Missing where nobody typed one,
   * and where `isCounted`.
   */
  countedAt?: number
  /** When a quantity was typed for the first time. A product whose number differs is often counted again. */
  firstCountedAt?: number
  /** By how much the stock has changed from `firstCountedAt` to `countedAt`. */
  movedSince?: number
  /** The item before its latest number was begun. */
  earlier?: CountItem
}

/** The item with a typed quantity. It holds for the moment `at`, or without one for the moment that the item has already. */
export const withCount = (item: CountItem, quantity: number, at?: number): CountItem =>
  at === undefined
    ? { ...item, quantity }
    : {
        ...item,
        quantity,
        countedAt: at,
        firstCountedAt: item.firstCountedAt ?? at,
        earlier: { ...item, earlier: undefined },
      }

/** The item after its latest number was erased, and `quantity` came back: what had no count before has none again. */
export const withoutCount = (item: CountItem, quantity: number): CountItem =>
  item.earlier?.quantity === quantity ? item.earlier : { ...item, quantity }

/** The item with the moment of its first number: the later one only corrected it. */
export const countedOnce = (item: CountItem): CountItem => ({
  ...item,
  before: roundQuantity(item.before - (item.movedSince ?? 0)),
  countedAt: item.firstCountedAt,
  movedSince: 0,
})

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
  // What nobody has counted yet stands there as in a new check: with what should lie there now.
  const now = cloudNow()
  const lines = await withStockBefore(
    db,
    loaded.movimiento,
    loaded.lines.map((line) => (line.movidoEn === 0 ? { ...line, movidoEn: now } : line)),
  )
  const items = await readCartItems(loaded.lines)
  return {
    loaded,
    comprobacion: {
      cartItems: items.map((item, index) => {
        const { before } = lines[index]!
        const isCounted = loaded.lines[index]!.movidoEn !== 0
        return isCounted || before >= UNLIMITED_STOCK
          ? { ...item, before, isCounted }
          : { ...item, before, quantity: before }
      }),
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
