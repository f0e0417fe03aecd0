import { and, inArray, sql } from 'drizzle-orm'
import type { Reader, Tx } from '../../database'
import { cloudNow } from '../../database/cloudTime'
import { StockEvent, type StockRow, stockHistory } from '../../database/stockHistory'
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
import { differences } from '../../lib/differences'
import { groupBy } from '../../lib/groupBy'
import { sumQuantities } from '../../lib/quantities'
import type { StoredDocument } from './readDocument'
import { isSameRows } from './saveRows'

/** So many products have their whole history in memory. */
const AT_ONCE = 1000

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
  (['fecha', 'estadoCompra', 'proveedorId'] as const).every(
    (column) => before.movimiento[column] === after.movimiento[column],
  )

const isBought = ({ tipoMovimiento, estadoCompra }: Movimiento) =>
  tipoMovimiento === DocumentType.compra && estadoCompra !== PurchaseState.cotizacion

const readBoughtSince = async (reader: Reader, since: number, ids: string[]) =>
  (
    await reader.values<[productoId: string]>(sql`
      select distinct l.producto_id from movimiento_productos l cross join movimientos m on m.id = l.movimiento_id
      where l.producto_id in (${listed(ids)}) and l.is_deleted = 0 and m.tipo_movimiento = ${DocumentType.compra}
        and m.estado_compra <> ${PurchaseState.cotizacion} and m.is_deleted = 0 and m.fecha > ${since}`)
  ).map(([id]) => id)

/**
 * Works out the average cost of products from all that ever happened to them. `compra` is the purchase that was just saved:
 * where it is the latest, its supplier is the one to buy from again.
 */
export async function averageAnew(tx: Tx, ids: readonly string[], compra?: Movimiento): Promise<void> {
  for (let index = 0; index < ids.length; index += AT_ONCE) {
    await averageSome(tx, ids.slice(index, index + AT_ONCE), compra)
  }
}

async function averageSome(tx: Tx, ids: readonly string[], compra?: Movimiento) {
  const rows = await tx
    .select({ row: productos, isUnlimited: attributeOf(productos.id, AttributeKey.stockIlimitado) })
    .from(productos)
    // A kit costs what its components cost.
    .where(and(inArray(productos.id, sql`(${listed([...ids])})`), sql`${productos.isKit} is not 1`))
  const histories = groupBy(await tx.values<StockRow>(stockHistory(ids)), ([id]) => id)
  const changed = rows.flatMap(({ row, isUnlimited }) => {
    const history = histories.get(row.id) ?? []
    const stored = row.precioCompraPromedio ?? 0
    const begin = {
      costoInicial: row.costoInicial ?? stored,
      costoInicialEn: row.costoInicialEn ?? row.lastModifiedAt,
    }
    const average = averageOf(history, begin, isUnlimited === 'true')
    const isLatest = history.findLast(([, event]) => event === StockEvent.bought)?.[6] === compra?.id
    const changes = differences(row, {
      ...(average !== stored && { ...begin, precioCompraPromedio: average }),
      proveedorId: (isLatest && compra?.proveedorId) || undefined,
    })
    return Object.keys(changes).length ? { ...row, ...changes } : []
  })
  await tx.upsert(productos, changed)
}

/** The cost that was typed last, with each later purchase weighed by what all stores had just before it. */
function averageOf(
  history: readonly StockRow[],
  { costoInicial, costoInicialEn }: Pick<Producto, 'costoInicial' | 'costoInicialEn'>,
  isUnlimited: boolean,
): number {
  const shelves = new Map<string, { stock: number; countedAt: number }>()
  let average = costoInicial ?? 0
  /** What the purchase that is being taken in has brought so far. */
  let bought = { id: '', cantidad: 0 }
  for (const [, event, at, tiendaId, cantidad, precio, movimientoId] of history) {
    const shelf = shelves.get(tiendaId) ?? { stock: 0, countedAt: 0 }
    if (event === StockEvent.counted) shelves.set(tiendaId, { stock: cantidad, countedAt: at })
    else if (event === StockEvent.moved) {
      if (at > shelf.countedAt) shelves.set(tiendaId, { ...shelf, stock: shelf.stock + cantidad })
    } else if (at > costoInicialEn!) {
      if (bought.id !== movimientoId) bought = { id: movimientoId, cantidad: 0 }
      const stock = isUnlimited ? 0 : sumQuantities([...shelves.values()].map((place) => place.stock))
      const before = Math.max(0, stock) + bought.cantidad
      bought.cantidad += cantidad
      if (before + cantidad > 0) average = (before * average + cantidad * precio) / (before + cantidad)
    }
  }
  return average
}
