import { and, asc, eq } from 'drizzle-orm'
import type { Tx } from '../../database'
import { alive } from '../../database/conditions'
import { newRecord } from '../../database/newRecord'
import { cortesHistoricos, type Gasto, gastos } from '../../database/tables'
import { type ClosedShiftChange, closedShiftChanges } from '../../ledger/shifts/closedShifts'
import { readClosedShift } from '../../ledger/shifts/shifts'
import { roundMoney } from '../../lib/money'
import { portionsOf } from '../portions'
import { numberOf, textOf } from './entries'
import type { NewEntry } from './importedDocuments'
import type { ImportRun } from './importedProducts'

/** Writes expenses as they were. Gives by how much they change shifts that were cut here already. */
export async function importBills(
  tx: Tx,
  { ownerId, tiendaId, now }: ImportRun,
  bills: readonly NewEntry[],
): Promise<ClosedShiftChange[]> {
  const rows: Gasto[] = bills.map(({ entry, legacyId, fecha }) => ({
    ...newRecord(ownerId, now),
    tiendaId,
    nombre: textOf(entry.name) ?? '',
    importe: roundMoney(numberOf(entry.amount) ?? 0),
    fecha,
    legacy_id: legacyId,
  }))
  for (const [portion] of portionsOf(rows)) await tx.upsert(gastos, portion)

  const [firstCut] = await tx
    .select()
    .from(cortesHistoricos)
    .where(and(eq(cortesHistoricos.tiendaId, tiendaId), alive(cortesHistoricos)))
    .orderBy(asc(cortesHistoricos.fechaCorte))
    .limit(1)
  if (!firstCut) return []
  // Years of expenses are older than the till: each of them would be looked up.
  const { start } = await readClosedShift(tx, firstCut)
  const money = rows.flatMap(({ fecha, importe }) =>
    fecha > start
      ? {
          ...{ tiendaId, fecha, amount: importe, count: 1 },
          kind: 'Gasto' as const,
          metodoPago: '',
          estadoCompra: '',
        }
      : [],
  )
  return closedShiftChanges(tx, [], money)
}
