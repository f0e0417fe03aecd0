import { and, eq, sql } from 'drizzle-orm'
import type { Reader, Tx } from '../../database'
import { alive } from '../../database/query/conditions'
import {
  DocumentType,
  type MovimientoProducto,
  movimientoProductos,
  movimientos,
} from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { deriveId } from '../../lib/ids'
import { sumMoney, toCents } from '../../lib/money'
import { roundQuantity, sumQuantities } from '../../lib/quantities'
import type { Edit } from './applyEdit'
import type { DocumentLine } from './documentLines'
import { hasOwnTotals } from './documentTotals'
import type { StoredDocument } from './readDocument'
import { isPartOf } from './returnedGoods'
import { saveRows } from './saveRows'
import { splitLine } from './splitLine'

// Olga has bought three mugs at 30.00, and brought one back. Ana corrects their price to 20.00. That holds for the two
// that Olga has. The third one keeps its 30.00, on a line of its own, which its return names from then on: so till,
// plans and reports need no rule for it.

/** A line of a return, with the line of the sale that it names. */
type Returned = Pick<MovimientoProducto, 'id' | 'parentId' | 'cantidad'>
type ReturnsOf = ReadonlyMap<string | null, readonly Returned[]>

interface Apart {
  /** The stored document with the returned pieces on lines of their own. */
  before: StoredDocument
  /** The edit without those pieces. */
  edit: Edit
  /** The lines of returns that name another line now. */
  renamed: Returned[]
}

/** A stored document and its edit as `setReturnedApart` leaves them. */
export async function withReturnedApart(reader: Reader, before: StoredDocument, edit: Edit): Promise<Apart> {
  const rows = new Map(before.lines.map((line) => [line.id, line]))
  const loaded = new Map(edit.loaded?.lines.map((line) => [line.id, line]))
  const isOther = (line: DocumentLine, old = line) =>
    toCents(old.precioUnitario) !== toCents(line.precioUnitario)
  const repriced = (edit.lines ?? []).filter(
    // Another phone may have corrected the price before.
    (line) => isOther(line, rows.get(line.id!)) && isOther(line, loaded.get(line.id!) ?? rows.get(line.id!)),
  )
  // The price of a repair isn't that of its parts.
  const isSumOfLines = !hasOwnTotals(before.movimiento)
  const returnsOf: ReturnsOf =
    repriced.length && isSumOfLines ? await readReturns(reader, before.movimiento.id) : new Map()
  const edited = new Map<DocumentLine, DocumentLine[]>()
  const renamed: Returned[] = []
  for (const line of repriced) {
    const sold = rows.get(line.id!)!
    const pieces = piecesOf(returnsOf.get(sold.id))
    if (!pieces) continue
    const kept = { ...line, cantidad: roundQuantity(line.cantidad - pieces) }
    if (kept.cantidad <= 0 || sold.cantidad <= pieces) {
      // All that was sold has come back, and keeps its price. What the edit adds is sold anew.
      const { precioUnitario, descuentoPromociones } = sold
      const old = { ...line, precioUnitario, descuentoPromociones, cantidad: Math.min(line.cantidad, pieces) }
      edited.set(line, kept.cantidad > 0 ? [old, { ...kept, id: undefined }] : [old])
      continue
    }
    const parts = before.lines.filter(({ parentId }) => parentId === sold.id)
    const split = takeApart(sold, parts, returnsOf)
    for (const row of split.apart) rows.set(row.id, withMore(rows.get(row.id), row))
    for (const row of split.rest) rows.set(row.id, row)
    renamed.push(...split.renamed)
    edited.set(line, [kept])
    const old = loaded.get(sold.id)
    if (old) {
      const { descuentoPromociones } = split.rest[0]!
      loaded.set(old.id, { ...old, cantidad: roundQuantity(old.cantidad - pieces), descuentoPromociones })
    }
  }
  if (!edited.size) return { before, edit, renamed }
  return {
    before: { ...before, lines: [...rows.values()] },
    edit: {
      ...edit,
      lines: edit.lines!.flatMap((line) => edited.get(line) ?? line),
      loaded: edit.loaded && { ...edit.loaded, lines: [...loaded.values()] },
    },
    renamed,
  }
}

const apartId = ({ id }: Pick<MovimientoProducto, 'id'>, cents: number | '') =>
  deriveId(id, 'devuelto', cents)

/** Whether the line with this id holds returned pieces of another line. */
export const isSetApartFrom = (id: string, sold: Pick<MovimientoProducto, 'id'>) =>
  id.startsWith(apartId(sold, ''))

/**
 * The same as SQL: whether the line `apart` holds returned pieces of the line `sold`. As a range of ids, in which SQLite
 * looks it up.
 */
export const isApart = sql`apart.id > sold.id || ${apartId({ id: '' }, '')}
  and apart.id < sold.id || ${`${apartId({ id: '' }, '')}~`}`

/**
 * How many pieces of a component each kit of a line was sold with. Those that came back by themselves stay with the
 * kits that are left, also where these are fewer.
 */
export function piecesPerKit(
  lines: readonly MovimientoProducto[],
  kit: MovimientoProducto,
  part: MovimientoProducto,
): number {
  const apart = lines.filter(({ id }) => isSetApartFrom(id, kit))
  const kits = [kit, ...apart.filter(({ parentId }) => !parentId)]
  const parts = [part, ...apart.filter(({ id }) => id.endsWith(part.id))]
  return piecesOf(parts) / piecesOf(kits)
}

/**
 * The returned pieces of a line, and of its components if it is a kit, apart from the rest. The id of their line
 * follows from the old one and its price: two phones that both correct it have one such line.
 */
function takeApart(
  sold: MovimientoProducto,
  parts: readonly MovimientoProducto[],
  returnsOf: ReturnsOf,
): Record<'apart' | 'rest', MovimientoProducto[]> & { renamed: Returned[] } {
  const kits = returnsOf.get(sold.id)!
  /** What has come back of a row together with the kit. */
  const together = (row: MovimientoProducto) =>
    row === sold
      ? kits
      : (returnsOf.get(row.id) ?? []).filter((one) => kits.some((kit) => isPartOf(one, kit)))
  const { apart, rest } = splitLine(sold, parts, apartId(sold, toCents(sold.precioUnitario)), (row) => {
    // A component may also have come back by itself: that piece stays with the kits that the customer has.
    const alone = piecesOf(returnsOf.get(row.id)) - piecesOf(together(row))
    return Math.min((row.cantidad * piecesOf(kits)) / sold.cantidad, row.cantidad - alone)
  })
  const renamed = [sold, ...parts].flatMap((row, index) =>
    together(row).map((one) => ({ ...one, parentId: apart[index]!.id })),
  )
  return { apart, rest, renamed }
}

const piecesOf = (lines: readonly Returned[] = []) => sumQuantities(lines.map(({ cantidad }) => cantidad))

/** A row of returned pieces with those that came back at the same price before. */
const withMore = (before: MovimientoProducto | undefined, row: MovimientoProducto): MovimientoProducto =>
  before
    ? {
        ...before,
        cantidad: roundQuantity(before.cantidad + row.cantidad),
        descuentoPromociones:
          row.descuentoPromociones && sumMoney([before.descuentoPromociones ?? 0, row.descuentoPromociones]),
      }
    : row

/** What has come back of a sale, by its lines. */
async function readReturns(reader: Reader, ventaId: string): Promise<ReturnsOf> {
  const { id, parentId, cantidad, movimientoId } = movimientoProductos
  const rows = await reader
    .select({ id, parentId, cantidad })
    .from(movimientoProductos)
    // SQLite keeps the order of a cross join. Else it would read all returns ever made.
    .crossJoin(movimientos)
    .where(
      and(
        eq(movimientos.id, movimientoId),
        sql`${parentId} in (select id from movimiento_productos where movimiento_id = ${ventaId})`,
        eq(movimientos.tipoMovimiento, DocumentType.devolucion),
        alive(movimientoProductos),
        alive(movimientos),
      ),
    )
  return groupBy(rows, (row) => row.parentId)
}

/**
 * Puts the returned pieces of lines whose price an edit changes on lines of their own, before the edit is applied: no
 * goods move by that, and all costs what it cost. Gives the document and the edit as they are then.
 */
export async function setReturnedApart(tx: Tx, stored: StoredDocument, edit: Edit) {
  const { before, edit: rest, renamed } = await withReturnedApart(tx, stored, edit)
  if (renamed.length) await saveRows(tx, movimientoProductos, stored.lines, before.lines)
  for (const { id, parentId } of renamed) {
    await tx.update(movimientoProductos).set({ parentId }).where(eq(movimientoProductos.id, id))
  }
  return { before, edit: rest }
}
