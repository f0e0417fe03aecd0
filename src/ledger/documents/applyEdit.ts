import type { Reader } from '../../database'
import { DocumentType } from '../../database/tables'
import { differences } from '../../lib/differences'
import { roundMoney } from '../../lib/money'
import { countTotals, withStockBefore } from './countTotals'
import type { DocumentHeader } from './createDocument'
import { type DocumentLine, toRows } from './documentLines'
import { type Discount, documentTotals, hasOwnTotals } from './documentTotals'
import { editDiscounts } from './editDiscounts'
import { editLines } from './editLines'
import { withComponents } from './kitLines'
import type { LoadedDocument, StoredDocument } from './readDocument'
import { isSameRows } from './saveRows'

export interface Edit extends DocumentHeader {
  /** What the form began with. Without it nothing is removed, and all that is given counts as changed. */
  loaded?: LoadedDocument
  /** All lines as the form has them now. Left out they stay. */
  lines?: readonly DocumentLine[]
  /** All discounts of a sale. */
  discounts?: readonly Discount[]
  /** When all its goods moved, or `null` for its date. Left out each line keeps its moment. */
  movidoEn?: number | null
}

/** The document as it is after the edit. Rows that stay as they are remain the same objects. */
export async function applyEdit(
  reader: Reader,
  before: StoredDocument,
  { loaded, lines: editedLines, discounts: editedDiscounts, movidoEn, ...header }: Edit,
  now: number,
): Promise<StoredDocument> {
  const { movimiento } = before
  const { tipoMovimiento } = movimiento
  const { kept, added } = editLines({
    tipoMovimiento,
    stored: before.lines,
    loaded: loaded?.lines,
    edited: editedLines,
  })
  const newLines = added.length ? await withComponents(reader, tipoMovimiento, added) : []
  const lines = [...kept, ...toRows(movimiento, newLines, now)].map((line) =>
    movidoEn === undefined || line.movidoEn === movidoEn ? line : { ...line, movidoEn },
  )
  const discounts = editDiscounts(
    movimiento,
    { stored: before.discounts, loaded: loaded?.discounts, edited: editedDiscounts },
    now,
  )

  // The totals of old documents may not be those of their lines: they move only when these do.
  const sumsBefore = documentTotals({ tipoMovimiento, lines: before.lines, discounts: before.discounts })
  const sums = documentTotals({ tipoMovimiento, lines, discounts })
  const { costoTotal, unidadesTotales } = sums
  const moved = differences(sumsBefore, { costoTotal, unidadesTotales })
  // A repair has its own price, but its units are its parts; without any it is one itself.
  const parts =
    movimiento.ordenServicioId && moved.unidadesTotales !== undefined
      ? { unidadesTotales: unidadesTotales || 1 }
      : {}
  const counted =
    tipoMovimiento === DocumentType.comprobacion && !isSameRows(before.lines, lines)
      ? countTotals(await withStockBefore(reader, movimiento, lines))
      : {}
  const changes = differences(loaded?.movimiento, header)
  if (changes.costoTotal) changes.costoTotal = roundMoney(changes.costoTotal)
  const takenBefore = new Map(sumsBefore.discounts.map((row) => [row.id, row.montoDescuento]))
  return {
    movimiento: { ...movimiento, ...(!hasOwnTotals(movimiento) && moved), ...parts, ...counted, ...changes },
    lines,
    discounts: sums.discounts.map((row, index) =>
      takenBefore.get(row.id) === row.montoDescuento ? discounts[index]! : row,
    ),
  }
}
