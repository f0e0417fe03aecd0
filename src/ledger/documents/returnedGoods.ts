import { and, desc, eq, type SQL, sql } from 'drizzle-orm'
import type { Reader, Tx } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import { alive } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import {
  DocumentType,
  formatDocumentNumber,
  type MovimientoProducto,
  movimientoProductos,
  movimientos,
  ReturnLineKind,
} from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { deriveId } from '../../lib/ids'
import { Problem } from '../../lib/problems'
import { formatQuantity, roundQuantity } from '../../lib/quantities'
import type { DocumentLine } from './documentLines'

/** How much of a sale line has come back, for queries that know its id. */
export const returnedQuantity = (lineId: SQL): SQL<number> => sql`ifnull((
  select sum(back.cantidad) from movimiento_productos back join movimientos d on d.id = back.movimiento_id
  where back.parent_id = ${lineId} and back.is_deleted = 0
    and d.tipo_movimiento = ${DocumentType.devolucion} and d.is_deleted = 0), 0)`

/** Says on a line of a sale how much of it has come back: "Devuelto: 1". Nothing where all stayed. */
export const returnedNote = (devuelto: number) =>
  devuelto > 0 ? `Devuelto: ${formatQuantity(devuelto)}` : undefined

/**
 * How much of a sale line its customer has got, returned pieces among it, for queries that call the lines by this name. Parts
 * that a repair could do without went back on the shelf as lines below 0: they come off the newest lines of that part, but
 * for pieces that were returned.
 */
export function keptQuantity(table: string): SQL<number> {
  const line = sql.raw(table)
  return sql`max(0, min(${line}.cantidad, ${returnedQuantity(sql`${line}.id`)} + max(0, (
    select total(same.cantidad - ${returnedQuantity(sql`same.id`)}) from movimiento_productos same
    where same.movimiento_id = ${line}.movimiento_id and same.producto_id = ${line}.producto_id and same.is_deleted = 0
      and (same.cantidad < 0 or (same.created_at, same.id) >= (${line}.created_at, ${line}.id))))))`
}

/** What was sold on lines of sales, and how much of it has come back. */
export async function readReturned(reader: Reader, lineIds: readonly string[]) {
  const lines = await reader.values<[id: string, sold: number, returned: number]>(
    sql`select l.id, iif(l.is_deleted, 0, ${keptQuantity('l')}), ${returnedQuantity(sql`l.id`)}
      from movimiento_productos l
      where l.id in (${selectIds([...lineIds])})`,
  )
  return new Map(lines.map(([id, sold, returned]) => [id, { sold, returned: roundQuantity(returned) }]))
}

/**
 * Refuses a new return of goods that have come back already: another phone may have saved one while this was open. Marks
 * their sales as changed, so that a phone which edits one of them at the same moment hears of the return.
 */
export async function beginReturn(tx: Tx, lines: readonly DocumentLine[]) {
  const returned = lines.filter(({ parentId }) => parentId)
  if (!returned.length) return
  const lineIds = returned.map(({ parentId }) => parentId!)
  const known = await readReturned(tx, lineIds)
  for (const [parentId, group] of groupBy(returned, (line) => line.parentId!)) {
    const sale = known.get(parentId)
    const cantidad = group.reduce((sum, line) => sum + line.cantidad, 0)
    if (!sale || roundQuantity(sale.sold - sale.returned - cantidad) < 0) {
      throw new Problem('Parte de estos artículos ya se devolvió. Revisa las cantidades.')
    }
  }
  await tx
    .update(movimientos)
    .set({ lastModifiedAt: cloudNow() })
    .where(sql`id in (select movimiento_id from movimiento_productos where id in (${selectIds(lineIds)}))`)
}

/**
 * Refuses an edit that takes returned goods out of their sale: they would be in stock twice, and the money paid back for
 * nothing.
 */
export async function requireUnreturned(
  reader: Reader,
  before: readonly MovimientoProducto[],
  after: readonly MovimientoProducto[] = [],
) {
  const left = new Map(after.map(({ id, cantidad }) => [id, cantidad]))
  const fewer = before.filter(({ id, cantidad }) => (left.get(id) ?? 0) < cantidad)
  if (!fewer.length) return
  const known = await readReturned(
    reader,
    fewer.map(({ id }) => id),
  )
  for (const [id, { returned }] of known) {
    // Lines below 0 are parts of a repair that went back on the shelf.
    if (returned <= Math.max(0, left.get(id) ?? 0)) continue
    const devolucion = await readReturnOf(reader, id)
    throw new Problem(`Parte de estos artículos ya se devolvió. Elimina primero la devolución ${devolucion}.`)
  }
}

/** The number of the latest return of a sale line. */
async function readReturnOf(reader: Reader, lineId: string): Promise<string> {
  const [devolucion] = await reader
    .select({ id: movimientos.id, numeroDocumento: movimientos.numeroDocumento })
    .from(movimientoProductos)
    .innerJoin(movimientos, eq(movimientos.id, movimientoProductos.movimientoId))
    .where(
      and(
        eq(movimientoProductos.parentId, lineId),
        eq(movimientos.tipoMovimiento, DocumentType.devolucion),
        alive(movimientos),
      ),
    )
    .orderBy(desc(movimientos.fecha))
    .limit(1)
  return devolucion ? formatDocumentNumber(devolucion) : ''
}

/** Whether a line of a return is that of a component which came back with this kit. */
export const isPartOf = (part: { id: string }, kit: { id: string }) =>
  part.id.startsWith(deriveId(kit.id, ''))

/**
 * A kit that comes back brings the components that it was sold with, each with the fate of the kit. What comes back by
 * itself, before or in the same return, doesn't come twice.
 */
export async function returnedComponents(
  reader: Reader,
  lines: readonly (DocumentLine & { id: string })[],
): Promise<DocumentLine[]> {
  const returned = lines.filter((line) => line.parentId && line.nombreManual !== ReturnLineKind.cambio)
  if (!returned.length) return []
  const components = await reader.values<
    [kitLine: string, id: string, productoId: string | null, perKit: number, left: number]
  >(sql`select kit.id, part.id, part.producto_id, part.cantidad / kit.cantidad,
      part.cantidad - ${returnedQuantity(sql`part.id`)}
    from movimiento_productos kit join movimiento_productos part
      on part.parent_id = kit.id and part.movimiento_id = kit.movimiento_id and part.is_deleted = 0
    where kit.id in (${selectIds(returned.map(({ parentId }) => parentId!))})`)
  const named = new Map(
    [...groupBy(returned, (line) => line.parentId!)].map(([soldId, group]) => [
      soldId,
      group.reduce((sum, line) => sum + line.cantidad, 0),
    ]),
  )
  return returned.flatMap(({ id, parentId, nombreManual, cantidad }) =>
    components
      .map(([kitLine, soldId, productoId, perKit, unreturned]) => {
        const left = roundQuantity(unreturned - (named.get(soldId) ?? 0))
        return { kitLine, soldId, productoId, perKit, left }
      })
      .filter(({ kitLine, left }) => kitLine === parentId && left > 0)
      .map(({ soldId, productoId, perKit, left }) => ({
        id: deriveId(id, soldId),
        parentId: soldId,
        productoId,
        nombreManual,
        cantidad: roundQuantity(Math.min(perKit * cantidad, left)),
        precioUnitario: 0,
      })),
  )
}
