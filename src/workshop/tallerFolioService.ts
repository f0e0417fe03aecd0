import { and, eq, inArray, or, sql } from 'drizzle-orm'
import { db, type Reader, type Tx, write } from '../database'
import { alive, ownedBy } from '../database/query/conditions'
import { readHighestNumber } from '../database/query/highestNumber'
import { selectIds } from '../database/query/selectIds'
import { movimientos, type OrdenServicio, ordenesServicio } from '../database/tables'
import { requirePermission } from '../session/business/permissions'

// Folios count the repairs of all stores of a business. Two phones without a connection may give the same one.

type Numbered = Pick<OrdenServicio, 'id' | 'numeroOrden' | 'fechaIngreso' | 'createdAt'>

/** When a device came in. Old orders may not tell. */
const getFechaRecepcionMs = ({ fechaIngreso, createdAt }: Pick<Numbered, 'fechaIngreso' | 'createdAt'>) =>
  fechaIngreso > 0 ? fechaIngreso : Math.max(0, createdAt)

/** For a new order, inside the write that saves it. */
export const getNextFolioTaller = async (reader: Reader, ownerId: string): Promise<number> =>
  (await readHighestNumber(reader, ordenesServicio.numeroOrden, ownedBy(ordenesServicio, ownerId))) + 1

/**
 * Closes the gaps: numbers all orders anew from 1, as they came in. Receipts that were printed before show other
 * folios then, so only the user starts this.
 */
export async function reordenarFoliosTallerPorFecha(ownerId: string) {
  await requirePermission('sucursales_editar')
  return write('reordenarFoliosTaller', async (tx) => {
    const ordenes = await readByReception(tx, ownerId)
    const updatedCount = await renumber(
      tx,
      ordenes.map((orden, i) => [orden, i + 1]),
    )
    return { updatedCount, totalCount: ordenes.length }
  })
}

/**
 * Mends folios that were given twice, or not at all, and touches no other: they are printed on receipts. Whichever
 * phone does it comes to the same result. Gives whether there was something to mend.
 */
export async function verificarYCorregirFoliosTaller(ownerId: string): Promise<boolean> {
  try {
    if (await areFoliosFine(ownerId)) return false
    return await write('verificarFoliosTaller', async (tx) => {
      const taken = new Set<number>()
      const others = (await readByReception(tx, ownerId)).filter(({ numeroOrden }) => {
        const keeps = numeroOrden > 0 && !taken.has(numeroOrden)
        taken.add(numeroOrden)
        return !keeps
      })
      const next = await getNextFolioTaller(tx, ownerId)
      return (
        (await renumber(
          tx,
          others.map((orden, i) => [orden, next + i]),
        )) > 0
      )
    })
  } catch (error) {
    console.error('[tallerFolioService]', error)
    return false
  }
}

async function areFoliosFine(ownerId: string): Promise<boolean> {
  const { numeroOrden } = ordenesServicio
  const [row] = await db
    .select({ isFine: sql<number>`count(*) = count(distinct iif(${numeroOrden} > 0, ${numeroOrden}, null))` })
    .from(ordenesServicio)
    .where(ownedBy(ordenesServicio, ownerId))
  return row!.isFine === 1
}

async function readByReception(tx: Tx, ownerId: string): Promise<Numbered[]> {
  const { id, numeroOrden, fechaIngreso, createdAt } = ordenesServicio
  const ordenes = await tx
    .select({ id, numeroOrden, fechaIngreso, createdAt })
    .from(ordenesServicio)
    .where(ownedBy(ordenesServicio, ownerId))
  // Ids as plain text: every phone must find the same order, whatever its language.
  return ordenes.sort((a, b) => getFechaRecepcionMs(a) - getFechaRecepcionMs(b) || (a.id < b.id ? -1 : 1))
}

/** Gives orders their new folios, also where the comment of their sale tells them. Gives how many changed. */
async function renumber(tx: Tx, folios: [Numbered, number][]): Promise<number> {
  const changed = new Map(
    folios.filter(([{ numeroOrden }, folio]) => numeroOrden !== folio).map(([{ id }, folio]) => [id, folio]),
  )
  if (!changed.size) return 0
  const isChanged = inArray(ordenesServicio.id, sql`(${selectIds([...changed.keys()])})`)
  const ordenes = await tx.select().from(ordenesServicio).where(isChanged)
  await tx.upsert(
    ordenesServicio,
    ordenes.map((orden) => ({ ...orden, numeroOrden: changed.get(orden.id)! })),
  )
  const { id, movimientoId } = ordenesServicio
  const sales = await tx
    .select({ ordenId: id, venta: movimientos })
    .from(ordenesServicio)
    // Old sales don't name their order.
    .innerJoin(movimientos, or(eq(movimientos.id, movimientoId), eq(movimientos.ordenServicioId, id)))
    .where(and(isChanged, alive(movimientos)))
  await tx.upsert(
    movimientos,
    sales.flatMap(({ ordenId, venta }) => {
      const folio = `$1 #${changed.get(ordenId)}`
      const comentarios = venta.comentarios?.replace(/(Taller Orden|Liquidación Taller) #\d+/g, folio)
      return comentarios && comentarios !== venta.comentarios ? { ...venta, comentarios } : []
    }),
  )
  return changed.size
}
