import type { Reader } from '../../database'
import { DocumentType } from '../../database/tables'
import { differences } from '../../lib/differences'
import { roundMoney } from '../../lib/money'
import { dateOfEdit } from '../pickedDay'
import { settleReturned } from '../returns/correctedSale'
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
  /** The document as the form loaded it. Without it no line or discount is removed, and every given field counts as changed. */
  loaded?: LoadedDocument
  /** All lines as the form has them now. Left out, the stored lines stay. */
  lines?: readonly DocumentLine[]
  /** All discounts of a sale as the form has them now. Left out, the stored ones stay. */
  discounts?: readonly Discount[]
  /** When all its goods moved, or `null` for its date. Left out each line keeps its moment. */
  movidoEn?: number | null
  /** Id of a return of the sale that is deleted. */
  deletedReturn?: string
}

/** The document as it is after the edit. Rows that stay as they are remain the same objects. */
export async function applyEdit(
  reader: Reader,
  before: StoredDocument,
  { loaded, lines: editedLines, discounts: editedDiscounts, movidoEn, deletedReturn, ...header }: Edit,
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
  const edited = [...kept, ...toRows(movimiento, newLines, now)].map((line) =>
    movidoEn === undefined || line.movidoEn === movidoEn ? line : { ...line, movidoEn },
  )
  const isRecounted = tipoMovimiento === DocumentType.comprobacion && !isSameRows(before.lines, edited)
  const counted = isRecounted ? await withStockBefore(reader, movimiento, edited) : []
  // A check that the app wrote, or an older one, doesn't hold what was expected.
  const holdsExpected = before.lines.some(({ esperado }) => esperado !== null)
  const lines = edited.map((line, index) => {
    const esperado = counted[index]?.before
    return holdsExpected && esperado !== undefined && esperado !== line.esperado
      ? { ...line, esperado }
      : line
  })
  const given = editDiscounts(
    movimiento,
    { stored: before.discounts, loaded: loaded?.discounts, edited: editedDiscounts },
    now,
  )
  // Totals of old documents may differ from the sums of their lines. So a total changes only if the sum of the lines does.
  const sumsBefore = documentTotals({ tipoMovimiento, lines: before.lines, discounts: before.discounts })
  // Whoever edits discounts has seen what an old total has more or less than its lines, and may have taken that out.
  const totalBefore = editedDiscounts || deletedReturn ? movimiento : sumsBefore
  const isSame =
    isSameRows(before.lines, lines) &&
    isSameRows(before.discounts, given) &&
    totalBefore.costoTotal === sumsBefore.costoTotal &&
    !deletedReturn
  const isSale = tipoMovimiento === DocumentType.venta && !hasOwnTotals(movimiento)
  const discounts =
    isSale && !isSame
      ? await settleReturned(reader, before, { lines, discounts: given }, { deletedReturn })
      : given

  const sums = documentTotals({ tipoMovimiento, lines, discounts })
  const { costoTotal, unidadesTotales } = sums
  const changedSums = {
    ...differences(sumsBefore, { unidadesTotales }),
    ...differences(totalBefore, { costoTotal }),
  }
  // The total of a repair's sale is the price of the repair, but its units are those of its parts, or 1 without parts.
  const unitsOfRepair =
    movimiento.ordenServicioId && changedSums.unidadesTotales !== undefined
      ? { unidadesTotales: unidadesTotales || 1 }
      : {}
  const changes = differences(loaded?.movimiento, header)
  if (changes.costoTotal) changes.costoTotal = roundMoney(changes.costoTotal)
  const takenBefore = new Map(sumsBefore.discounts.map((row) => [row.id, row.montoDescuento]))
  const after = {
    ...movimiento,
    ...(!hasOwnTotals(movimiento) && changedSums),
    ...unitsOfRepair,
    ...(isRecounted && countTotals(counted)),
    ...changes,
  }
  return {
    movimiento: { ...after, fecha: dateOfEdit(movimiento, after, now) },
    lines,
    discounts: sums.discounts.map((row, index) =>
      takenBefore.get(row.id) === row.montoDescuento ? discounts[index]! : row,
    ),
  }
}
