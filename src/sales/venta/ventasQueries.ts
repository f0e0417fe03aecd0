import { eq, type SQL, sql } from 'drizzle-orm'
import { db, type LiveResult, useLive } from '../../database'
import { type Cliente, clientes, DocumentType } from '../../database/tables'
import { totalOwed } from '../../ledger/plans/paymentPlan'
import { queryPlans } from '../../ledger/plans/planQueries'

/** The chosen customer. When he was deleted meanwhile, only his id is left, with "Cliente eliminado" as his name. */
export function useCliente(
  id: string | null,
): (Pick<Cliente, 'id' | 'nombre'> & Partial<Cliente>) | undefined {
  const { data } = useLive(id ? db.select().from(clientes).where(eq(clientes.id, id)) : undefined)
  if (!id) return undefined
  if (!data) return { id, nombre: 'Cliente' }
  return data[0] && !data[0].isDeleted ? data[0] : { id, nombre: 'Cliente eliminado' }
}

/** What a customer owes on all his plans, in all stores. */
export function useClientDebt(clienteId: string | null): LiveResult<number> {
  const { data, ...read } = useLive(clienteId ? queryPlans({ clienteId, isOpen: true }) : undefined)
  return { ...read, data: data && totalOwed(data) }
}

/** Free text that was sold before, with its latest price; the latest first. */
export const queryManualEntries = (
  ownerId: string,
): SQL<[nombre: string, precio: number, soldAt: number][]> => sql`
  select trim(line.nombre_manual) as nombre, line.precio_unitario, max(line.created_at) as sold_at
  from movimiento_productos line join movimientos sale on sale.id = line.movimiento_id
  where (line.producto_id is null or line.producto_id = '') and line.nombre_manual <> '' and line.is_deleted = 0
    and sale.tipo_movimiento = ${DocumentType.venta} and sale.is_deleted = 0 and line.user_id = ${ownerId}
  group by nombre order by sold_at desc`
