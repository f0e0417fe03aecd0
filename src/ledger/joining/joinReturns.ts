import { type SQL, sql } from 'drizzle-orm'
import type { Tx } from '../../database'
import { madeHere } from '../../database/cloud/unsent'
import { DocumentType, movimientos, ReturnLineKind } from '../../database/tables'
import { roundQuantity } from '../../lib/quantities'
import { deleteDocument } from '../documents/deleteDocument'
import { readDocument } from '../documents/readDocument'
import { returnedQuantity } from '../documents/returnedGoods'
import { correctReturn } from './correctReturn'

// Olga has bought three mugs, and brings two of them back. Ana notes that on her phone, and Beto on his, which has no
// network: four of three mugs would have come back. Beto's return is deleted. Where he has noted all three, it keeps
// the one that Ana hasn't.

/**
 * The returns that were made on this phone, and that no other one has heard of yet. The plus keeps SQLite from reading
 * all returns.
 */
const returnsMadeHere = sql`select id from movimientos where id in (${madeHere(movimientos)})
  and +tipo_movimiento = ${DocumentType.devolucion} and is_deleted = 0`

/**
 * Takes out of the returns of this phone what another phone has noted as well. What only this one has taken back stays.
 */
export async function joinReturns(tx: Tx): Promise<void> {
  for (const id of await readNotedTwice(tx)) await deleteRepeated(tx, id)
  const found = await readRepeated(tx, returnsMadeHere)
  for (const id of new Set(found.map(([devolucionId]) => devolucionId))) {
    // Two returns of this phone may be of the same goods: what the first has given up, the second keeps.
    const repeated = await readRepeated(tx, sql`${id}`)
    if (repeated.length) await takeOut(tx, id, repeated)
  }
}

const deleteRepeated = (tx: Tx, id: string) =>
  deleteDocument(tx, id, 'Devolución repetida: ya se había registrado en otro dispositivo.')

/**
 * Those returns of which another phone has noted everything: more has come back than was sold, at least as much of it
 * there as here, and the same was handed out for it.
 */
async function readNotedTwice(tx: Tx): Promise<string[]> {
  const returned = returnedQuantity(sql`line.parent_id`)
  const returnedHere = sql`(select sum(own.cantidad) from movimiento_productos own
    where own.parent_id = line.parent_id and own.is_deleted = 0 and own.movimiento_id in (${returnsMadeHere}))`
  const isReturnedTwice = sql`exists (select 1 from movimiento_productos sold
    where sold.id = line.parent_id and sold.is_deleted = 0 and sold.cantidad > 0
      and round(${returned} - sold.cantidad, 4) > 0 and round(${returned} - 2 * ${returnedHere}, 4) >= 0)`
  const isHandedOutTwice = sql`line.nombre_manual is ${ReturnLineKind.cambio} and exists (select 1
    from movimiento_productos own cross join movimiento_productos back on back.parent_id = own.parent_id
    cross join movimientos d on d.id = back.movimiento_id and d.is_deleted = 0
    cross join movimiento_productos given on given.movimiento_id = d.id
    where own.movimiento_id = line.movimiento_id and own.parent_id <> '' and d.id <> line.movimiento_id
      and given.is_deleted = 0 and given.nombre_manual = line.nombre_manual
      and given.producto_id is line.producto_id and given.cantidad = line.cantidad)`
  const found = await tx.values<[id: string]>(sql`select line.movimiento_id from movimiento_productos line
    where line.movimiento_id in (${returnsMadeHere}) and line.is_deleted = 0
    group by 1 having min(${isReturnedTwice} or ${isHandedOutTwice})`)
  return found.flat()
}

type Repeated = [devolucionId: string, soldId: string, pieces: number]

/**
 * How many pieces of each sold line these returns have taken back too many. At most as many as the other returns hold:
 * where nobody else has taken them back, the sale was lowered meanwhile, and this return stands.
 */
const readRepeated = (tx: Tx, returns: SQL) =>
  tx.values<Repeated>(sql`
    select line.movimiento_id, sold.id, min(${returnedQuantity(sql`sold.id`)} - sold.cantidad,
      ${returnedQuantity(sql`sold.id`)} - sum(line.cantidad)) as pieces
    from movimiento_productos line cross join movimiento_productos sold on sold.id = line.parent_id
    where line.movimiento_id in (${returns}) and line.is_deleted = 0 and sold.is_deleted = 0 and sold.cantidad > 0
    group by 1, 2 having round(pieces, 4) > 0`)

/** Takes the repeated pieces out of a return. */
async function takeOut(tx: Tx, id: string, repeated: readonly Repeated[]) {
  const loaded = (await readDocument(tx, id))!
  const left = new Map(repeated.map(([, soldId, pieces]) => [soldId, pieces]))
  const lines = loaded.lines.map((line) => {
    const pieces = left.get(line.parentId ?? '') ?? 0
    const taken = Math.min(line.cantidad, pieces)
    if (taken) left.set(line.parentId!, pieces - taken)
    return { ...line, cantidad: roundQuantity(line.cantidad - taken) }
  })
  const kept = lines.filter(({ cantidad }) => cantidad > 0)
  if (!kept.length) await deleteRepeated(tx, id)
  // With nothing returned it would be no exchange any more: it stays, and the line that was sold is raised.
  else if (kept.some(({ parentId }) => parentId)) {
    await correctReturn(tx, loaded, lines)
  }
}
