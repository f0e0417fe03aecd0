import { type SQL, sql } from 'drizzle-orm'
import { db } from '../../database'
import { nameOrder } from '../../database/query/textMatch'
import { hasVariants, minimumStock } from '../../database/stock/runsLow'
import { getStocks } from '../../database/stock/stock'
import { AttributeKey, attributeOf, DocumentType, productos } from '../../database/tables'
import type { Workplace } from '../../session/business/workplace'

/** A product that has run out, or has come down to its minimum. `paceOf` tells how long it lasts. */
export interface ReabastecimientoItem {
  id: string
  nombre: string
  stockActual: number
  stockMinimo: number
  /** How many pieces were sold, or used up by batches, since `desde`. */
  salidas: number
  /** When the product was made, or first went out, where sales from before were imported. */
  desde: number
  imagen: string
}

const { venta, fabricacion } = DocumentType

export const isSoldOut = ({ stockActual }: Pick<ReabastecimientoItem, 'stockActual'>) => stockActual <= 0

/** The classes that the products must have. A missing one leaves nothing out. */
export interface ReabastecimientoFilters {
  categoriaId?: string
  tipoArticuloId?: string
  marcaId?: string
}

/** As the query gives it: without a stock where that was not computed yet. */
type Row = Omit<ReabastecimientoItem, 'stockActual'> & { stockActual: number | null }

/**
 * What a store has to buy by name, as one text of `Row`s: a page gets thousands of them faster that way. A product whose stock
 * was not computed yet may or may not be among them.
 */
function queryRestock(
  { ownerId, tiendaId }: Pick<Workplace, 'ownerId' | 'tiendaId'>,
  { categoriaId, tipoArticuloId, marcaId }: ReabastecimientoFilters,
): SQL<[string][]> {
  const chosen = (column: SQL, id?: string) => (id ? sql`and ${column} = ${id}` : sql``)
  return sql`
  with stock as (
    select productos.id, nombre, productos.created_at, s.stock_actual as stock, ${minimumStock(productos, ownerId)} as minimum,
      coalesce(nullif(imagen_url, ''), imagen_local_uri, '') as imagen, ${nameOrder(sql`nombre`)} as place
    from productos
    left join stock_por_tienda s on s.tienda_id = ${tiendaId} and s.producto_id = productos.id
    where productos.user_id = ${ownerId} and productos.is_deleted = 0 and not ${hasVariants(productos)}
      ${chosen(sql`categoria_id`, categoriaId)} ${chosen(sql`tipo_articulo_id`, tipoArticuloId)}
      ${chosen(sql`marca_id`, marcaId)}
      and ${attributeOf(productos.id, AttributeKey.stockIlimitado)} is not 'true'),
  gone(id, cantidad, first) as materialized (
    select l.producto_id, sum(iif(m.tipo_movimiento = ${fabricacion}, -l.cantidad, l.cantidad)), min(m.fecha)
    from movimientos m cross join movimiento_productos l on l.movimiento_id = m.id and l.is_deleted = 0
    where m.tienda_id = ${tiendaId} and m.tipo_movimiento in (${venta}, ${fabricacion}) and m.is_deleted = 0
      and (m.tipo_movimiento = ${venta} or l.cantidad < 0)
    group by l.producto_id)
  select json_group_array(json_object('id', id, 'nombre', nombre, 'stockActual', stock, 'stockMinimo', minimum,
    'salidas', ifnull(cantidad, 0), 'desde', min(created_at, ifnull(first, created_at)), 'imagen', imagen)) from (
    select stock.*, gone.cantidad, gone.first from stock left join gone on gone.id = stock.id
    where minimum is not null and (stock is null or stock <= 0 or stock <= minimum) order by place, stock.id)`
}

/** The products of a store that have run out, by name, and then those that run low. */
export async function readReabastecimiento(
  place: Pick<Workplace, 'ownerId' | 'tiendaId'>,
  filters: ReabastecimientoFilters = {},
): Promise<ReabastecimientoItem[]> {
  const [row] = await db.values<[string]>(queryRestock(place, filters))
  const items = await withStock(JSON.parse(row![0]), place.tiendaId)
  return [...items.filter(isSoldOut), ...items.filter((item) => !isSoldOut(item))]
}

/**
 * Adds the stocks that were not computed yet. A product whose stock can't be read is left out: reported as sold out,
 * somebody would buy what he has.
 */
async function withStock(rows: Row[], tiendaId: string): Promise<ReabastecimientoItem[]> {
  const isKnown = (row: Row): row is ReabastecimientoItem => row.stockActual !== null
  const unknown = rows.filter((row) => !isKnown(row)).map(({ id }) => id)
  if (!unknown.length) return rows.filter(isKnown)
  const stocks = await getStocks(unknown, tiendaId).catch((error) => {
    console.error('[reports] stock of', unknown, 'in', tiendaId, error)
    return new Map<string, number>()
  })
  return rows
    .map((row) => ({ ...row, stockActual: row.stockActual ?? stocks.get(row.id) ?? null }))
    .filter(isKnown)
    .filter((item) => isSoldOut(item) || item.stockActual <= item.stockMinimo)
}
