import { and, eq, inArray, type SQL, sql } from 'drizzle-orm'
import type { Reader } from './'
import { queryConfiguracion } from './businessRecords'
import { alive } from './conditions'
import {
  AttributeKey,
  attributeOf,
  businessSettings,
  minimumStock,
  productos,
  stockPorTienda,
  tiendas,
  UNLIMITED_STOCK,
} from './tables'

export interface StockAlert {
  titulo: string
  mensaje: string
  tipo: 'error' | 'warning'
  /** The owner of the product. */
  businessId: string
}

/** Which alerts are switched on. */
export interface StockAlertSwitches {
  bajoStockAlertEnabled: boolean
  stockAgotadoAlertEnabled: boolean
}

/** The cached stock of the given products, to be compared with what it is after a change. */
export const readStock = (tx: Reader, products: SQL) =>
  tx
    .select({ id: stockPorTienda.id, stock: stockPorTienda.stockActual })
    .from(stockPorTienda)
    .where(inArray(stockPorTienda.productoId, sql`(${products})`))

/** The alerts that the change calls for. Parents raise none: their variants do. */
export async function findStockAlerts(
  tx: Reader,
  before: Awaited<ReturnType<typeof readStock>>,
  switches: StockAlertSwitches,
): Promise<StockAlert[]> {
  if (before.length === 0) return []
  const falls = await tx
    .select({
      before: sql<number>`earlier.value ->> 'stock'`,
      after: stockPorTienda.stockActual,
      producto: productos.nombre,
      tienda: tiendas.nombre,
      businessId: productos.userId,
      stockMinimo: attributeOf(productos.id, AttributeKey.stockMinimo),
    })
    .from(sql`json_each(${JSON.stringify(before)}) earlier`)
    .innerJoin(
      stockPorTienda,
      sql`${stockPorTienda.id} = earlier.value ->> 'id' and ${stockPorTienda.stockActual} < earlier.value ->> 'stock'`,
    )
    .innerJoin(productos, eq(productos.id, stockPorTienda.productoId))
    .leftJoin(tiendas, eq(tiendas.id, stockPorTienda.tiendaId))
    .where(
      and(
        alive(productos),
        sql`${attributeOf(productos.id, AttributeKey.useStockMinimo)} is not 'false'`,
        sql`not exists (select 1 from productos v where v.parent_id = ${productos.id} and v.is_deleted = 0)`,
      ),
    )
  if (falls.length === 0) return []
  const [settings] = await queryConfiguracion(tx, falls[0]!.businessId)
  const { stockMinimoGeneral } = businessSettings(settings)
  return falls.flatMap(({ stockMinimo, ...fall }) => {
    const minimum = minimumStock(stockMinimo, stockMinimoGeneral)
    return stockAlert({ ...fall, minimum }, switches) ?? []
  })
}

interface Fall {
  before: number
  after: number
  minimum: number
  producto: string
  tienda: string | null
  businessId: string
}

/** The alert that a fall of stock calls for, if any. */
export function stockAlert(
  { before, after, minimum, producto, tienda, businessId }: Fall,
  { bajoStockAlertEnabled, stockAgotadoAlertEnabled }: StockAlertSwitches,
): StockAlert | undefined {
  if (before >= UNLIMITED_STOCK) return undefined
  const store = tienda ?? 'tienda'
  if (after <= 0) {
    if (!stockAgotadoAlertEnabled || before <= 0) return undefined
    const mensaje = `"${producto}" se agotó en "${store}". Existencias: 0.`
    return { titulo: '🛑 Stock Agotado', mensaje, tipo: 'error', businessId }
  }
  if (!bajoStockAlertEnabled || before <= minimum || after > minimum) return undefined
  const mensaje = `El producto "${producto}" pasó de ${before} a ${after} unidades en "${store}" (Mínimo: ${minimum}).`
  return { titulo: 'Alerta de Bajo Stock', mensaje, tipo: 'warning', businessId }
}
