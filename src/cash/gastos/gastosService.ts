import { eq } from 'drizzle-orm'
import { cloudNow } from '../../database/cloud/cloudTime'
import { newRecord } from '../../database/records/newRecord'
import { gastos } from '../../database/tables'
import { writeMoney } from '../../ledger/shifts/closedShifts'
import { roundMoney } from '../../lib/money'
import { requirePermission } from '../../session/business/permissions'
import { workplaceIn } from '../../session/business/workplace'
import { changeRecordIn } from '../../session/records/changeRecord'

/** What people fill into the form of an expense. */
export interface GastoDetails {
  nombre: string
  importe: number | undefined
  /** Only when somebody picked a day. */
  fecha: number | undefined
}

/** Saves an expense, which takes cash out of the till of the store where its form was opened. Returns its id. */
export async function createGasto(
  { nombre, importe, fecha }: GastoDetails,
  openedInTiendaId?: string,
): Promise<string> {
  await requirePermission('gastos_crear')
  const { ownerId, tiendaId } = await workplaceIn(openedInTiendaId)
  const now = cloudNow()
  const gasto = {
    ...newRecord(ownerId, now),
    tiendaId,
    nombre: nombre.trim(),
    importe: roundMoney(importe!),
    fecha: fecha ?? now,
  }
  await writeMoney('createGasto', { gastoId: gasto.id }, (tx) => tx.insert(gastos).values(gasto))
  return gasto.id
}

/** Changes an expense. It stays in its store, wherever the user works now. */
export async function updateGasto(id: string, { nombre, importe, fecha }: Partial<GastoDetails>) {
  await requirePermission('gastos_editar')
  const changes = {
    nombre: nombre?.trim(),
    importe: importe === undefined ? undefined : roundMoney(importe),
    fecha,
  }
  await writeMoney('updateGasto', { gastoId: id }, (tx) => changeRecordIn(tx, gastos, id, changes))
}

/** Marks an expense as deleted. The row stays, so that importing the same list again doesn't bring it back. */
export async function deleteGasto(id: string): Promise<void> {
  await requirePermission('gastos_eliminar')
  await writeMoney('deleteGasto', { gastoId: id }, (tx) =>
    tx.update(gastos).set({ isDeleted: true }).where(eq(gastos.id, id)),
  )
}
