import { eq } from 'drizzle-orm'
import { db, type Reader } from '../database'
import { DocumentType, type Movimiento, ordenesServicio, TransferSide } from '../database/tables'
import { deleteDocument } from '../ledger/documents/deleteDocument'
import { writeMoney } from '../ledger/shifts/closedShifts'
import { lookUp } from '../lib/lookUp'
import { Problem } from '../lib/problems'
import {
  getPermissions,
  type Permission,
  type Permissions,
  requirePermission,
} from '../session/business/permissions'
import { problemOfStore, requireStore } from '../session/business/workplace'

export type Removable = Pick<
  Movimiento,
  'id' | 'tipoMovimiento' | 'metodoPago' | 'ordenServicioId' | 'tiendaId'
>

const { venta, compra, transferencia, comprobacion, fabricacion, devolucion } = DocumentType

/** The rights that it takes to delete a document, by its type. Other types can't be deleted. */
const RIGHTS: Partial<Record<string, Permission[]>> = {
  [venta]: ['ventas_eliminar'],
  [devolucion]: ['ventas_eliminar', 'devoluciones_eliminar'],
  [compra]: ['compras_eliminar'],
  [transferencia]: ['transferencias_eliminar'],
  [comprobacion]: ['comprobaciones_eliminar'],
  [fabricacion]: ['fabricaciones_eliminar'],
}

type Kind = Pick<Removable, 'tipoMovimiento' | 'metodoPago'>

const removalRights = ({ tipoMovimiento, metodoPago }: Kind) =>
  metodoPago === TransferSide.entrada ? undefined : lookUp(RIGHTS, tipoMovimiento)

export const mayRemove = (documento: Kind, permissions: Permissions) =>
  !!removalRights(documento)?.every((right) => permissions[right])

/** The sale of a repair is changed and cancelled in its order, as long as there is one. */
const hasOrden = async (reader: Reader, { ordenServicioId }: Pick<Removable, 'ordenServicioId'>) => {
  if (!ordenServicioId) return false
  const orden = await reader
    .select()
    .from(ordenesServicio)
    .where(eq(ordenesServicio.id, ordenServicioId))
    .get()
  return !!orden && !orden.isDeleted
}

const NOT_ALLOWED = 'No tienes permisos para eliminar este tipo de movimiento.'

/** Deletes a document, with the money and the goods that it moved. */
export async function removeMovimiento(documento: Removable): Promise<void> {
  const rights = removalRights(documento)
  if (!rights) throw new Problem(NOT_ALLOWED)
  for (const right of rights) await requirePermission(right)
  await requireStore(documento.tiendaId)
  await writeMoney('eliminarMovimiento', { movimientoId: documento.id }, (tx) =>
    deleteDocument(tx, documento.id),
  )
}

/** Why the user can't delete a document, if he can't. */
export async function problemOfRemoval(documento: Removable): Promise<string | undefined> {
  if (documento.metodoPago === TransferSide.entrada) {
    return 'Este es un documento de transferencia entrante y solo puede ser eliminado desde la tienda de origen.'
  }
  if (!mayRemove(documento, await getPermissions())) return NOT_ALLOWED
  if (await hasOrden(db, documento)) return 'Esta venta es de una reparación: cancélala en su orden.'
  return problemOfStore(documento.tiendaId)
}
