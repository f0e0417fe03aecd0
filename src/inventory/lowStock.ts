import { type SQL, sql } from 'drizzle-orm'
import { db } from '../database'
import { queryConfiguracion } from '../database/businessRecords'
import { AttributeKey, attributeOf, businessSettings, UNLIMITED_STOCK } from '../database/tables'

// What decides whether a product runs low, for queries over `productos p`.

/** For products that have no minimum of their own. */
export const generalMinimum = (ownerId: string): SQL => sql`ifnull(
  (select stock_minimo_general from ${queryConfiguracion(db, ownerId)}),
  ${businessSettings().stockMinimoGeneral})`

/** The same as `minimumStock`. */
export const minimumOr = (general: SQL): SQL => sql`ifnull((
  select case when trim(value) glob '[0-9.+-]*' then cast(value as real) end
  from (select ${attributeOf(sql`p.id`, AttributeKey.stockMinimo)} as value)), ${general})`

/** A variant without a value of its own has its parent's. */
export const ownOrInherited = (key: string): SQL =>
  sql`ifnull(${attributeOf(sql`p.id`, key)}, ${attributeOf(sql`p.parent_id`, key)})`

/** Parents are left out where their variants count. */
export const hasVariants = sql`exists (select 1 from productos v where v.parent_id = p.id and v.is_deleted = 0)`

/**
 * The products of a store that run low or are sold out (`is_out`), by the cached stock. Parents are not among them:
 * their variants are.
 */
export const shortProducts = (ownerId: string, tiendaId: string): SQL => sql`
  with general(minimum) as (select ${generalMinimum(ownerId)})
  select p.id, p.nombre, p.created_at, s.stock_actual as stock, s.stock_actual <= 0 as is_out
  from general cross join stock_por_tienda s join productos p on p.id = s.producto_id
  where s.tienda_id = ${tiendaId} and s.stock_actual < ${UNLIMITED_STOCK}
    and p.user_id = ${ownerId} and p.is_deleted = 0
    and (s.stock_actual <= 0
      or s.stock_actual <= ${minimumOr(sql`general.minimum`)}
        and ${ownOrInherited(AttributeKey.useStockMinimo)} is not 'false')
    and ${ownOrInherited(AttributeKey.stockIlimitado)} is not 'true'
    and not ${hasVariants}`
