import { type SQL, sql } from 'drizzle-orm'
import { db } from '../database'
import { queryConfiguracion } from '../database/businessRecords'
import { AttributeKey, attributeOf, businessSettings } from '../database/tables'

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
