import { and, inArray, sql } from 'drizzle-orm'
import type { Reader, Tx } from '../../database'
import { listed, stockOfLines } from '../../database/stockRule'
import { DocumentType, PurchaseState, productos, UNLIMITED_STOCK } from '../../database/tables'
import { differences } from '../../lib/differences'
import { groupBy } from '../../lib/groupBy'
import type { StoredDocument } from './readDocument'

type Purchase = Pick<StoredDocument, 'movimiento' | 'lines'>

/** What a purchase brought of one product, on all its lines together. */
interface Bought {
  cantidad: number
  importe: number
  /** What all stores together had of it just before. */
  stock: number
  /** Nobody has bought it since. */
  isLatest: boolean
}

/**
 * Keeps what products cost on average, and whom they were bought from last. `before` is missing for a new purchase,
 * `after` for a deleted one. Each product enters the average once, as soon as its purchase is no quotation, and leaves it
 * with the same weights; what an edit doesn't touch changes nothing.
 */
export async function updatePrecioCompraPromedio(
  tx: Tx,
  before: Purchase | undefined,
  after: Purchase | undefined,
): Promise<void> {
  const old = await readBought(tx, before)
  const now = await readBought(tx, after)
  const proveedorId = after?.movimiento.proveedorId
  const hasNewProveedor = proveedorId !== before?.movimiento.proveedorId
  const ids = [...new Set([...old.keys(), ...now.keys()])].filter(
    (id) => hasNewProveedor || JSON.stringify(old.get(id)) !== JSON.stringify(now.get(id)),
  )
  if (!ids.length) return
  const rows = await tx
    .select()
    .from(productos)
    // A kit costs what its components cost.
    .where(and(inArray(productos.id, sql`(${listed(ids)})`), sql`${productos.isKit} is not 1`))
  const changed = rows.flatMap((row) => {
    const [out, into] = [old.get(row.id), now.get(row.id)]
    const stored = row.precioCompraPromedio ?? 0
    const isSame = JSON.stringify(out) === JSON.stringify(into)
    const average = isSame ? stored : putIn(takeOut(stored, out), into)
    const changes = differences(row, {
      precioCompraPromedio: average === stored ? undefined : average,
      proveedorId: into?.isLatest && proveedorId ? proveedorId : undefined,
    })
    return Object.keys(changes).length ? { ...row, ...changes } : []
  })
  await tx.upsert(productos, changed)
}

function takeOut(average: number, bought: Bought | undefined): number {
  if (!bought?.stock) return average
  const { stock, cantidad, importe } = bought
  const left = ((stock + cantidad) * average - importe) / stock
  return left > 0 ? left : average
}

function putIn(average: number, bought: Bought | undefined): number {
  // Where nothing was left the price is the new average, unless a later purchase has made it since.
  if (!bought || (!bought.stock && !bought.isLatest)) return average
  const { stock, cantidad, importe } = bought
  return (stock * average + importe) / (stock + cantidad)
}

async function readBought(reader: Reader, purchase: Purchase | undefined): Promise<Map<string, Bought>> {
  if (!purchase || purchase.movimiento.estadoCompra === PurchaseState.cotizacion) return new Map()
  const { id, fecha } = purchase.movimiento
  // The components of a kit have no price.
  const lines = groupBy(
    purchase.lines.filter(({ parentId }) => !parentId),
    ({ productoId }) => productoId ?? '',
  )
  const ids = listed([...lines.keys()])
  const stocks = groupBy(
    await reader.values<[productoId: string, tiendaId: string, stock: number]>(
      stockOfLines([...lines.keys()], { until: fecha, without: id }),
    ),
    ([productoId]) => productoId,
  )
  const later = await reader.values<[productoId: string]>(sql`
    select distinct l.producto_id from movimiento_productos l cross join movimientos m on m.id = l.movimiento_id
    where l.producto_id in (${ids}) and l.is_deleted = 0 and ifnull(l.parent_id, '') = ''
      and m.tipo_movimiento = ${DocumentType.compra} and m.estado_compra <> ${PurchaseState.cotizacion}
      and m.is_deleted = 0 and m.fecha > ${fecha} and m.id <> ${id}`)
  const isBoughtLater = new Set(later.map(([productoId]) => productoId))
  return new Map(
    [...lines].flatMap(([productoId, same]) => {
      const cantidad = same.reduce((sum, line) => sum + line.cantidad, 0)
      const importe = same.reduce((sum, line) => sum + line.cantidad * line.precioUnitario, 0)
      const counted = (stocks.get(productoId) ?? []).filter(([, , stock]) => stock < UNLIMITED_STOCK)
      const stock = Math.max(
        0,
        counted.reduce((sum, [, , stock]) => sum + stock, 0),
      )
      const bought = { cantidad, importe, stock, isLatest: !isBoughtLater.has(productoId) }
      return cantidad > 0 ? [[productoId, bought] as const] : []
    }),
  )
}
