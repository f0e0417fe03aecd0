import { newRecord } from '../../database/newRecord'
import type { Movimiento, MovimientoDescuento } from '../../database/tables'
import type { Discount } from './documentTotals'

interface DiscountEdit {
  stored: readonly MovimientoDescuento[]
  loaded?: readonly MovimientoDescuento[]
  /** Left out they stay. */
  edited?: readonly Discount[]
}

/** The discounts of a sale after an edit. As with lines, only what was loaded can go. */
export function editDiscounts(
  { id, userId }: Pick<Movimiento, 'id' | 'userId'>,
  { stored, loaded = [], edited }: DiscountEdit,
  now: number,
): MovimientoDescuento[] {
  if (!edited) return [...stored]
  const edits = new Map(edited.map((discount) => [discount.existingDiscountId, discount]))
  const isLoaded = new Set(loaded.map((row) => row.id))
  const kept = stored.filter((row) => edits.has(row.id) || !isLoaded.has(row.id))
  const isKept = new Set(kept.map((row) => row.id))
  return [
    ...kept.map((row) => {
      const { titulo, tipo, valor } = edits.get(row.id) ?? row
      const isSame = titulo === row.titulo && tipo === row.tipo && valor === row.valor
      return isSame ? row : { ...row, titulo, tipo, valor }
    }),
    ...edited
      .filter(({ existingDiscountId }) => !isKept.has(existingDiscountId ?? ''))
      .map(({ titulo, tipo, valor }) => ({
        ...newRecord(userId, now),
        ...{ movimientoId: id, titulo, tipo, valor, montoDescuento: 0 },
      })),
  ]
}
