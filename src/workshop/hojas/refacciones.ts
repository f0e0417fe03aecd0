import { and, eq, or } from 'drizzle-orm'
import { type Tx, write } from '../../database'
import { alive } from '../../database/query/conditions'
import {
  movimientoProductos,
  movimientos,
  type OrdenServicio,
  ordenesServicio,
  type Producto,
  productos,
} from '../../database/tables'
import { TallerAuditAction } from '../../ledger/audit/movementAudit'
import { changeRepairPart, type PartLeft, queryPartsLeft } from '../../ledger/repairs/repairParts'
import { bringPart } from '../../ledger/repairs/repairStore'
import { writeMoney } from '../../ledger/shifts/closedShifts'
import { plainMoney } from '../../lib/money'
import { formatUnits, roundQuantity } from '../../lib/quantities'
import { recordOrdenAudit } from '../ordenTrail'

// The parts that a repair takes off the shelf. What the customer pays is the price of the order, whatever they cost.

/** Links one piece of each product: all of them, or none. */
export const addRefacciones = (ordenId: string, linked: readonly Producto[]) =>
  // The first part of an old order makes its sale, with what was paid at the reception.
  writeMoney('agregarRefacciones', { ordenServicioId: ordenId }, async (tx) => {
    for (const { id, nombre, precioPublico } of linked) {
      const part = { productoId: id, nombre, precioUnitario: precioPublico, cantidad: 1 }
      await changePart(tx, ordenId, part, (before, now) =>
        before
          ? `Cantidad de ${nombre} aumentada de ${before} a ${formatUnits(now)}`
          : `Refacción vinculada: ${nombre} (+${formatUnits(now)} a ${plainMoney(precioPublico)})`,
      )
    }
  })

/** Adds pieces to a linked part, or below 0 takes some out. A part without pieces is gone. */
export const changeRefaccion = (lineId: string, delta: number) =>
  write('cambiarRefaccion', async (tx) => {
    const found = await findPart(tx, lineId)
    // A quick second tap has found the part gone.
    if (!found) return
    const { ordenId, ...part } = found
    await changePart(tx, ordenId, { ...part, cantidad: delta }, (before, now) =>
      now
        ? `Cantidad de ${part.nombre} modificada: ${before} → ${formatUnits(now)}`
        : `Refacción eliminada: ${part.nombre} (-${formatUnits(before)})`,
    )
  })

/** Puts all pieces of a linked part back on the shelf. */
export const removeRefaccion = (lineId: string) =>
  write('eliminarRefaccion', async (tx) => {
    const found = await findPart(tx, lineId)
    if (!found) return
    const { ordenId, ...part } = found
    const all = { ...part, cantidad: Number.NEGATIVE_INFINITY }
    await changePart(
      tx,
      ordenId,
      all,
      (before) => `Refacción desvinculada: ${part.nombre} (-${formatUnits(before)})`,
    )
  })

/** Puts a part that a repair didn't use back on the shelf. `orden` is as it was before the repair ended. */
export async function putBack(tx: Tx, orden: OrdenServicio, productoId: string) {
  const parts = await tx.values<PartLeft>(queryPartsLeft(orden))
  const left = parts.find(([id]) => id === productoId)
  if (!left) return
  const part = { productoId, nombre: left[1], precioUnitario: 0, cantidad: -left[2] }
  await changePart(
    tx,
    orden.id,
    part,
    (before, now) =>
      `Refacción sin usar, de vuelta en inventario: ${part.nombre} (${formatUnits(before - now)})`,
  )
}

async function findPart(tx: Tx, lineId: string) {
  const [found] = await tx
    .select({
      ordenId: ordenesServicio.id,
      productoId: movimientoProductos.productoId,
      precioUnitario: movimientoProductos.precioUnitario,
      nombre: productos.nombre,
    })
    .from(movimientoProductos)
    .innerJoin(movimientos, eq(movimientos.id, movimientoProductos.movimientoId))
    // Old sales don't name their order.
    .innerJoin(
      ordenesServicio,
      or(
        eq(ordenesServicio.id, movimientos.ordenServicioId),
        eq(ordenesServicio.movimientoId, movimientos.id),
      ),
    )
    .leftJoin(productos, eq(productos.id, movimientoProductos.productoId))
    .where(and(eq(movimientoProductos.id, lineId), alive(movimientoProductos), alive(movimientos)))
  return found && { ...found, productoId: found.productoId!, nombre: found.nombre || 'Refacción' }
}

type Part = Parameters<typeof changeRepairPart>[2] & { nombre: string }

async function changePart(
  tx: Tx,
  ordenId: string,
  { nombre, ...part }: Part,
  describe: (before: number, now: number) => string,
) {
  const { before, now, ...repair } = await changeRepairPart(tx, ordenId, part)
  if (before === now) return
  await bringPart(tx, repair, { ...part, cantidad: roundQuantity(now - before) }, now === 0)
  const [tipoAccion, tipo] = !before
    ? ([TallerAuditAction.REFACCION_AGREGADA, 'agregado'] as const)
    : now
      ? ([TallerAuditAction.REFACCION_MODIFICADA, 'modificado'] as const)
      : ([TallerAuditAction.REFACCION_ELIMINADA, 'eliminado'] as const)
  await recordOrdenAudit(tx, repair, tipoAccion, {
    resumen: describe(before, now),
    productosModificados: [
      {
        nombre,
        cantidadAnterior: before,
        cantidadNueva: now,
        diferenciaCantidad: roundQuantity(now - before),
        precioNuevo: part.precioUnitario,
        tipo,
      },
    ],
  })
}
