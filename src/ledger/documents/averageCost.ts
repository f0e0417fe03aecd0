import { and, inArray, sql } from 'drizzle-orm'
import type { Reader, Tx } from '../../database'
import { cloudNow } from '../../database/cloudTime'
import { type StockRow, stockHistory } from '../../database/stockHistory'
import { listed } from '../../database/stockRule'
import {
  AttributeKey,
  attributeOf,
  DocumentType,
  type Movimiento,
  type Producto,
  PurchaseState,
  productos,
} from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { sumQuantities } from '../../lib/quantities'
import type { StoredDocument } from './readDocument'
import { isSameRows } from './saveRows'

/** So many products have their whole history in memory. */
export const AVERAGED_AT_ONCE = 1000

/** What is written to a product with a cost that somebody typed: its average begins with that. */
export const withTypedCost = <Columns extends Partial<Pick<Producto, 'precioCompraPromedio'>>>(
  columns: Columns,
  now = cloudNow(),
) =>
  columns.precioCompraPromedio === undefined
    ? columns
    : { ...columns, costoInicial: columns.precioCompraPromedio ?? 0, costoInicialEn: now }

type Changed = Pick<StoredDocument, 'movimiento' | 'lines'>

/**
 * Keeps what products cost on average, and whom they were bought from last, when a document is saved. `before` is missing
 * for a new one, `after` for a deleted one. A sale of now comes after all purchases, and changes nothing.
 */
export async function updatePrecioCompraPromedio(
  tx: Tx,
  before: Changed | undefined,
  after: Changed | undefined,
): Promise<void> {
  if (before && after && isSameGoods(before, after)) return
  const documents = [before, after].flatMap((document) => document ?? [])
  const ids = new Set(documents.flatMap(({ lines }) => lines.flatMap(({ productoId }) => productoId || [])))
  if (!ids.size) return
  const isPurchase = documents.some(({ movimiento }) => isBought(movimiento))
  const since = Math.min(
    ...documents.flatMap(({ movimiento, lines }) =>
      // Without its moment a part of a repair moved later than its sale was made.
      lines.map(({ movidoEn }) => movidoEn || movimiento.fecha),
    ),
  )
  if (!isPurchase && !before && since >= after!.movimiento.createdAt) return
  const touched = isPurchase ? [...ids] : await readBoughtSince(tx, since, [...ids])
  await averageAnew(tx, touched, after?.movimiento)
}

const isSameGoods = (before: Changed, after: Changed) =>
  isSameRows(before.lines, after.lines) &&
  // Of a transfer the customer is the store that gets the goods.
  (['fecha', 'estadoCompra', 'proveedorId', 'clienteId'] as const).every(
    (column) => before.movimiento[column] === after.movimiento[column],
  )

const isBought = ({ tipoMovimiento, estadoCompra }: Movimiento) =>
  tipoMovimiento === DocumentType.compra && estadoCompra !== PurchaseState.cotizacion

/** More products than this are found through the purchases, of which there are few since then. */
const FEW = 100

const readBoughtSince = async (reader: Reader, since: number, ids: string[]) => {
  const [lines, documents] = [sql`movimiento_productos l`, sql`movimientos m`]
  const from =
    ids.length > FEW ? sql`${documents} cross join ${lines}` : sql`${lines} cross join ${documents}`
  const found = await reader.values<[productoId: string]>(sql`
    select distinct l.producto_id from ${from} on m.id = l.movimiento_id
    where l.producto_id in (${listed(ids)}) and l.is_deleted = 0 and m.tipo_movimiento = ${DocumentType.compra}
      and m.estado_compra <> ${PurchaseState.cotizacion} and m.is_deleted = 0 and m.fecha > ${since}`)
  return found.map(([id]) => id)
}

/**
 * Works out the average cost of products from all that ever happened to them. `compra` is the purchase that was just saved:
 * where it is the latest, its supplier is the one to buy from again.
 */
export async function averageAnew(tx: Tx, ids: readonly string[], compra?: Movimiento): Promise<void> {
  for (let index = 0; index < ids.length; index += AVERAGED_AT_ONCE) {
    await averageSome(tx, ids.slice(index, index + AVERAGED_AT_ONCE), compra)
  }
}

async function averageSome(tx: Tx, ids: readonly string[], compra?: Movimiento) {
  const { id, precioCompraPromedio, proveedorId, costoInicial, costoInicialEn, lastModifiedAt } = productos
  const rows = await tx
    // Whole rows may have pictures in them.
    .select({
      ...{ id, precioCompraPromedio, proveedorId, costoInicial, costoInicialEn, lastModifiedAt },
      isUnlimited: attributeOf(id, AttributeKey.stockIlimitado),
    })
    .from(productos)
    // A kit costs what its components cost.
    .where(and(inArray(id, sql`(${listed([...ids])})`), sql`${productos.isKit} is not 1`))
  const histories = groupBy(await tx.values<StockRow>(stockHistory(ids)), ([productoId]) => productoId)
  const changed = rows.flatMap((row) => {
    const events = eventsOf(histories.get(row.id) ?? [])
    const stored = row.precioCompraPromedio ?? 0
    const begin = {
      cost: row.costoInicial ?? stored,
      at: row.costoInicialEn ?? row.lastModifiedAt,
    }
    const average = averageOf(events, begin, row.isUnlimited === 'true')
    const isLatest = events.findLast(({ kind }) => kind === 'bought')?.movimientoId === compra?.id
    const proveedorId = (isLatest && compra?.proveedorId) || row.proveedorId
    // SQLite may change the last digit.
    const isSame = Math.abs(average - stored) < 1e-9 * stored || average === stored
    if (isSame && proveedorId === row.proveedorId) return []
    return isSame
      ? [[row.id, row.precioCompraPromedio, row.costoInicial, row.costoInicialEn, proveedorId]]
      : [[row.id, average, begin.cost, begin.at, proveedorId]]
  })
  if (!changed.length) return
  await tx.run(sql`update productos set precio_compra_promedio = value->>1, costo_inicial = value->>2,
      costo_inicial_en = value->>3, proveedor_id = value->>4
    from json_each(${JSON.stringify(changed)}) where productos.id = value->>0`)
}

interface StockEvent {
  kind: 'moved' | 'counted' | 'bought'
  at: number
  tiendaId: string
  movimientoId: string
  cantidad: number
  precio: number
  /** Of one moment a count finds all that has moved, and a purchase what both have left. */
  turn: number
}

const GOODS_OF_PURCHASE = 3

/** What happened to a product, in the order of time. */
function eventsOf(history: readonly StockRow[]): StockEvent[] {
  const events: StockEvent[] = []
  for (const [, tiendaId, kind, movimientoId, at, cantidad, boughtAt, pieces, precio] of history) {
    const event = { tiendaId, movimientoId, precio }
    if (boughtAt !== null) events.push({ ...event, kind: 'bought', at: boughtAt, cantidad: pieces, turn: 2 })
    if (kind === 'counted') {
      // Nobody has counted what has no moment.
      if (at > 0) events.push({ ...event, kind, at, cantidad, turn: 1 })
    } else if (cantidad)
      events.push({
        ...event,
        kind: 'moved',
        at,
        cantidad,
        turn: kind === 'purchase' ? GOODS_OF_PURCHASE : 0,
      })
  }
  return events.sort(
    (a, b) =>
      a.at - b.at ||
      Math.min(a.turn, 2) - Math.min(b.turn, 2) ||
      (a.movimientoId === b.movimientoId ? a.turn - b.turn : a.movimientoId < b.movimientoId ? -1 : 1),
  )
}

/** The cost that was typed last, with each later purchase weighed by what all stores had just before it. */
function averageOf(
  events: readonly StockEvent[],
  begin: { cost: number; at: number },
  isUnlimited: boolean,
): number {
  const shelves = new Map<string, { stock: number; countedAt: number }>()
  let average = begin.cost
  /** What the purchase that is being taken in has brought so far. */
  let bought = { id: '', cantidad: 0 }
  /** What a purchase has brought before its own day, and when. */
  const cameBefore = new Map<string, { cantidad: number; at: number }>()
  for (const { kind, at, tiendaId, movimientoId, cantidad, precio, turn } of events) {
    const shelf = shelves.get(tiendaId) ?? { stock: 0, countedAt: 0 }
    if (kind === 'counted') shelves.set(tiendaId, { stock: cantidad, countedAt: at })
    else if (kind === 'moved') {
      if (at > shelf.countedAt) shelves.set(tiendaId, { ...shelf, stock: shelf.stock + cantidad })
      if (turn === GOODS_OF_PURCHASE) {
        const came = cameBefore.get(movimientoId)?.cantidad ?? 0
        cameBefore.set(movimientoId, { cantidad: came + cantidad, at })
      }
    } else if (at > begin.at) {
      if (bought.id !== movimientoId) bought = { id: movimientoId, cantidad: 0 }
      const stock = isUnlimited ? 0 : sumQuantities([...shelves.values()].map((place) => place.stock))
      const came = cameBefore.get(movimientoId)
      const own = came && came.at > shelf.countedAt ? came.cantidad : 0
      const before = Math.max(0, stock - own) + bought.cantidad
      bought.cantidad += cantidad
      if (before + cantidad > 0) average = (before * average + cantidad * precio) / (before + cantidad)
    }
  }
  return average
}
