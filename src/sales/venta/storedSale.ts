import { and, count, eq } from 'drizzle-orm'
import { readCartItems } from '../../cart/storedItems'
import { db, type Reader } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import { alive } from '../../database/query/conditions'
import { abonos, isPaymentPlan, type Movimiento, ordenesServicio } from '../../database/tables'
import { type LoadedDocument, readDocument, readStored } from '../../ledger/documents/readDocument'
import { readReturned } from '../../ledger/documents/returnedGoods'
import { isCurrent, readShift } from '../../ledger/shifts/shifts'
import { methodOf, type Sale } from './sale'

/** A stored sale, with all that its editor has to know. */
export interface StoredSale {
  loaded: LoadedDocument
  sale: Sale
  /** Why a sale on credit or layaway can't become one that is paid at once. */
  planProblem?: string
  /** Id of the repair that it belongs to: money and parts are edited there. */
  ordenId?: string
}

/** Gives nothing when the sale was deleted. */
export async function readStoredSale(id: string): Promise<StoredSale | undefined> {
  const loaded = await readDocument(db, id)
  if (!loaded) return undefined
  const { movimiento, lines, discounts } = loaded
  const returned = await readReturned(
    db,
    lines.map((line) => line.id),
  )
  return {
    loaded,
    sale: {
      cartItems: (await readCartItems(lines)).map((item) => ({
        ...item,
        returned: returned.get(item.existingMpId!)?.returned,
      })),
      discounts: discounts.map(({ id, titulo, tipo, valor, promocionId }) => ({
        id,
        existingDiscountId: id,
        titulo,
        tipo,
        valor,
        promocionId,
      })),
      selectedCliente: movimiento.clienteId || null,
      date: movimiento.fecha,
      comments: movimiento.comentarios ?? '',
      ...methodOf(movimiento),
    },
    planProblem: await problemOfPayingAtOnce(db, id, movimiento.fecha),
    ordenId: await readOrdenId(db, movimiento),
  }
}

/**
 * Why a stored payment plan can't become a sale that is paid at once. The till counts the instalments of a plan, but the
 * whole total of any other sale, on the sale's day: instalments would count twice, or today's money in a shift that is over.
 */
export async function problemOfPayingAtOnce(
  reader: Reader,
  id: string,
  /** The sale's date after the edit. */
  fecha: number,
): Promise<string | undefined> {
  const stored = await readStored(reader, id)
  if (!stored || !isPaymentPlan(stored.movimiento)) return undefined
  const venta = stored.movimiento
  const now = cloudNow()
  const shift = await readShift(reader, venta.tiendaId, now)
  const [paid] = await reader
    .select({ count: count() })
    .from(abonos)
    .where(and(eq(abonos.movimientoId, venta.id), alive(abonos)))
  const returned = await readReturned(
    reader,
    stored.lines.map((line) => line.id),
  )
  const reason = paid!.count
    ? 'Esta venta ya tiene abonos.'
    : [...returned.values()].some((line) => line.returned > 0)
      ? 'Esta venta ya tiene una devolución.'
      : [venta.fecha, fecha].some((moment) => !isCurrent(moment, shift, now))
        ? 'Esta venta no es de este turno.'
        : undefined
  return reason && `${reason} Registra el pago con "Añadir Abono".`
}

/** Id of the repair order of a sale. Old sales don't have it: there the order has the id of the sale. */
export async function readOrdenId(reader: Reader, venta: Movimiento): Promise<string | undefined> {
  if (venta.ordenServicioId) return venta.ordenServicioId
  const orden = await reader
    .select({ id: ordenesServicio.id })
    .from(ordenesServicio)
    .where(and(eq(ordenesServicio.movimientoId, venta.id), alive(ordenesServicio)))
    .get()
  return orden?.id
}
