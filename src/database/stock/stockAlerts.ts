import { and, eq, inArray, type SQL, sql } from 'drizzle-orm'
import { counted } from '../../lib/text'
import type { Reader } from '../'
import { alive } from '../query/conditions'
import { productos, stockPorTienda, tiendas, UNLIMITED_STOCK } from '../tables'
import { hasOwnStock, minimumStock } from './runsLow'

export interface StockAlert {
  titulo: string
  mensaje: string
  tipo: 'error' | 'warning'
  /** The owner of the product. */
  businessId: string
  /** The setting with which people turn such alerts off on their device. */
  alertSwitch: 'bajoStockAlertEnabled' | 'stockAgotadoAlertEnabled'
}

/** The cached stock of the given products before a change, for `findStockAlerts`. */
export const readCachedStock = (tx: Reader, products: SQL) =>
  tx
    .select({ id: stockPorTienda.id, stock: stockPorTienda.stockActual })
    .from(stockPorTienda)
    .where(inArray(stockPorTienda.productoId, sql`(${products})`))

/**
 * The alerts for what has run low or sold out since `before` was read: one of each kind for each store, however many
 * products it names. Parents and kits raise none, only variants and components.
 */
export async function findStockAlerts(
  tx: Reader,
  before: Awaited<ReturnType<typeof readCachedStock>>,
): Promise<StockAlert[]> {
  if (before.length === 0) return []
  const falls = await tx
    .select({
      before: sql<number>`earlier.value ->> 'stock'`,
      after: stockPorTienda.stockActual,
      producto: productos.nombre,
      tiendaId: stockPorTienda.tiendaId,
      tienda: tiendas.nombre,
      businessId: productos.userId,
      minimum: minimumStock(productos, productos.userId),
    })
    .from(sql`json_each(${JSON.stringify(before)}) earlier`)
    .innerJoin(
      stockPorTienda,
      sql`${stockPorTienda.id} = earlier.value ->> 'id' and ${stockPorTienda.stockActual} < earlier.value ->> 'stock'`,
    )
    .innerJoin(productos, eq(productos.id, stockPorTienda.productoId))
    .leftJoin(tiendas, eq(tiendas.id, stockPorTienda.tiendaId))
    .where(and(alive(productos), hasOwnStock(productos)))
  const groups = new Map<string, { alert: StockAlert; tienda: string | null; names: string[] }>()
  for (const { minimum, ...fall } of falls) {
    // The minimum is switched off for this product: it has no alerts at all.
    const alert = minimum === null ? undefined : stockAlert({ ...fall, minimum })
    if (!alert) continue
    const key = [alert.alertSwitch, alert.businessId, fall.tiendaId].join()
    const group = groups.get(key)
    if (group) group.names.push(fall.producto)
    else groups.set(key, { alert, tienda: fall.tienda, names: [fall.producto] })
  }
  return [...groups.values()].map(({ alert, tienda, names }) =>
    names.length === 1 ? alert : { ...alert, mensaje: summary(alert, tienda, names) },
  )
}

/** The number of products that an alert names. */
const NAMED = 3

function summary({ alertSwitch }: StockAlert, tienda: string | null, names: string[]) {
  const deed = alertSwitch === 'stockAgotadoAlertEnabled' ? 'se agotaron' : 'quedaron con bajo stock'
  const more = names.length - NAMED
  const which = names.slice(0, NAMED).join(', ') + (more > 0 ? ` y ${more} más` : '')
  return `${names.length} productos ${deed} en ${tienda ?? 'tienda'}: ${which}.`
}

/** A product whose stock has become less. */
interface Fall {
  before: number
  after: number
  minimum: number
  producto: string
  tienda: string | null
  businessId: string
}

/** The alert that a fall of stock calls for, if any. */
export function stockAlert({
  before,
  after,
  minimum,
  producto,
  tienda,
  businessId,
}: Fall): StockAlert | undefined {
  if (before >= UNLIMITED_STOCK) return undefined
  const store = tienda ?? 'tienda'
  if (after <= 0) {
    if (before <= 0) return undefined
    const mensaje = `"${producto}" se agotó en "${store}". Existencias: 0.`
    const alertSwitch = 'stockAgotadoAlertEnabled'
    return { titulo: '🛑 Stock Agotado', mensaje, tipo: 'error', businessId, alertSwitch }
  }
  if (before <= minimum || after > minimum) return undefined
  const mensaje = `El producto "${producto}" pasó de ${before} a ${counted(after, 'unidad', 'unidades')} en "${store}" (Mínimo: ${minimum}).`
  const alertSwitch = 'bajoStockAlertEnabled'
  return { titulo: 'Alerta de Bajo Stock', mensaje, tipo: 'warning', businessId, alertSwitch }
}
