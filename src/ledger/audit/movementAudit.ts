import { and, eq, inArray, isNull, or, sql } from 'drizzle-orm'
import { db, type Reader, type Tx } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import { newRecord } from '../../database/records/newRecord'
import {
  type Movimiento,
  type MovimientoHistorial,
  type MovimientoProducto,
  movimientoHistorial,
  movimientos,
  type OrdenServicio,
  ordenesServicio,
  productos,
  servicios,
} from '../../database/tables'
import { roundQuantity } from '../../lib/quantities'
import { getLocalUserByEmail } from '../../session/business/localUser'
import { useAuthStore } from '../../session/business/useAuthStore'
import { useDatabaseSelectionStore } from '../../session/business/useDatabaseSelectionStore'
import type { AuditDetails, ProductChange } from './auditDetails'

/** What can happen to a repair order. Documents know "Creación", "Edición", "Eliminación" and "Devolución". */
export const TallerAuditAction = {
  CREACION: 'Creación',
  EDICION: 'Edición',
  CAMBIO_ESTADO: 'Cambio de Estado',
  ABONO_REGISTRADO: 'Abono Registrado',
  REFACCION_AGREGADA: 'Refacción agregada',
  REFACCION_ELIMINADA: 'Refacción eliminada',
  REFACCION_MODIFICADA: 'Refacción modificada',
  ENTREGA_LIQUIDACION: 'Entrega y Liquidación',
  CANCELACION: 'Cancelación',
  ELIMINACION: 'Eliminación',
} as const
type AuditAction = (typeof TallerAuditAction)[keyof typeof TallerAuditAction] | 'Devolución'

export interface AuditUser {
  id: string
  nombre: string
}

/**
 * The id and name of the signed-in user, for the audit trail, cuts and notices. A collaborator appears under the name
 * that the owner gave him, not that of his account, which he could change to somebody else's. Inside a write pass its
 * `tx`.
 */
export async function getCurrentUserInfo(
  reader: Reader = db,
  user = useAuthStore.getState().user,
): Promise<AuditUser> {
  if (!user) return { id: 'desconocido', nombre: 'Usuario' }
  const { uid, email, displayName } = user
  const isOwner = uid === useDatabaseSelectionStore.getState().selectedOwnerId
  const collaborator = isOwner ? null : await getLocalUserByEmail(email, reader)
  if (collaborator?.nombre) return { id: collaborator.id, nombre: collaborator.nombre }
  return { id: uid, nombre: (isOwner && displayName) || email || 'Usuario' }
}

/** A line as an editor holds it. */
export interface EditedLine {
  /** The stored line that it edits; missing on a new one. */
  existingMpId?: string | null
  product?: { nombre: string } | null
  /** Name the line when `product` is missing. */
  productoId?: string | null
  nombreManual?: string | null
  quantity: number
  price?: number | null
}

type StoredLine = Pick<
  MovimientoProducto,
  'id' | 'productoId' | 'nombreManual' | 'cantidad' | 'precioUnitario'
>

/** How the lines of a document differ after an edit: changed and removed lines first, then new ones. */
export async function computeMovementProductChanges(
  reader: Reader,
  lines: StoredLine[],
  items: EditedLine[],
): Promise<ProductChange[]> {
  const nameOf = await readNamesOfGoods(reader, [...lines, ...items])
  const edited = new Map(items.map((item) => [item.existingMpId, item]))
  const changes = lines.map((line): ProductChange => {
    const item = edited.get(line.id)
    const cantidadNueva = item?.quantity ?? 0
    return {
      nombre: item?.product?.nombre || nameOf(line),
      cantidadAnterior: line.cantidad,
      cantidadNueva,
      diferenciaCantidad: roundQuantity(cantidadNueva - line.cantidad),
      precioAnterior: line.precioUnitario,
      precioNuevo: item ? (item.price ?? line.precioUnitario) : 0,
      tipo: item ? 'modificado' : 'eliminado',
    }
  })
  const added = items
    .filter((item) => !item.existingMpId)
    .map(
      ({ product, quantity, price, ...line }): ProductChange => ({
        nombre: product?.nombre || nameOf(line, 'Producto nuevo'),
        cantidadAnterior: 0,
        cantidadNueva: quantity,
        diferenciaCantidad: quantity,
        precioAnterior: 0,
        precioNuevo: price ?? 0,
        tipo: 'agregado',
      }),
    )
  return [...changes.filter(isChange), ...added]
}

const isChange = ({ tipo, diferenciaCantidad, precioAnterior, precioNuevo }: ProductChange) =>
  tipo === 'eliminado' || diferenciaCantidad !== 0 || precioAnterior !== precioNuevo

type NamedLine = Partial<Pick<MovimientoProducto, 'productoId' | 'nombreManual'>>

async function readNamesOfGoods(reader: Reader, lines: NamedLine[]) {
  const ids = JSON.stringify(lines.map(({ productoId }) => productoId))
  const names = new Map<string | null | undefined, string>()
  for (const table of [productos, servicios]) {
    const found = await reader
      .select({ id: table.id, nombre: table.nombre })
      .from(table)
      .where(inArray(table.id, sql`(select value from json_each(${ids}))`))
    for (const { id, nombre } of found) names.set(id, nombre)
  }
  return ({ nombreManual, productoId }: NamedLine, otherwise = 'Producto') =>
    nombreManual || names.get(productoId) || otherwise
}

interface AuditEntry {
  /** At least one of the two. */
  movimiento?: Pick<Movimiento, 'id' | 'ordenServicioId'> | null
  ordenServicio?: OrdenServicio | null
  usuario: AuditUser
  tipoAccion: AuditAction
  detallesObj: AuditDetails
  ownerUserId: string
}

/** Adds an entry to the audit trail and saves on the document and order who made or last changed it. */
export async function recordMovementAudit(tx: Tx, entry: AuditEntry): Promise<MovimientoHistorial> {
  const { movimiento, ordenServicio } = entry
  const now = cloudNow()
  if (movimiento) await saveAuthor(tx, movimientos, movimiento.id, entry, now)
  if (ordenServicio) await saveAuthor(tx, ordenesServicio, ordenServicio.id, entry, now)
  return addAuditEntry(tx, entry, now)
}

/** Adds an entry to the audit trail only, for records that already name who changed them. */
export async function addAuditEntry(tx: Tx, entry: AuditEntry, fecha: number): Promise<MovimientoHistorial> {
  const { movimiento, ordenServicio, usuario, tipoAccion, detallesObj, ownerUserId } = entry
  const saved: MovimientoHistorial = {
    ...newRecord(ownerUserId, fecha),
    movimientoId: movimiento?.id ?? ordenServicio?.movimientoId ?? '',
    ordenServicioId: ordenServicio?.id ?? movimiento?.ordenServicioId ?? '',
    usuarioId: usuario.id,
    usuarioNombre: usuario.nombre,
    fecha,
    tipoAccion,
    detalles: JSON.stringify(detallesObj),
  }
  await tx.insert(movimientoHistorial).values(saved)
  return saved
}

async function saveAuthor(
  tx: Tx,
  table: typeof movimientos | typeof ordenesServicio,
  id: string,
  { usuario, tipoAccion }: AuditEntry,
  now: number,
) {
  const isCreation = tipoAccion === TallerAuditAction.CREACION
  await tx
    .update(table)
    .set(
      isCreation
        ? { creadoPorNombre: usuario.nombre, creadoPorId: usuario.id }
        : { editadoPorNombre: usuario.nombre, editadoPorId: usuario.id, fechaEdicion: now },
    )
    .where(
      and(
        eq(table.id, id),
        // Never replaces the name of who made it.
        isCreation ? or(isNull(table.creadoPorNombre), eq(table.creadoPorNombre, '')) : undefined,
      ),
    )
}
