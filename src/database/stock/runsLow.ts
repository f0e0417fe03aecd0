import { type SQL, type SQLWrapper, sql } from 'drizzle-orm'
import { subSelect } from '../query/subSelect'
import { AttributeKey, attributeOf, businessSettings, UNLIMITED_STOCK } from '../tables'

// Whether a product runs low: what notices, lists, cards and the restock report ask.

/** The columns of `productos` that these rules need, under whatever name a query has the table. */
type Item = Record<'id' | 'parentId', SQLWrapper>
const p: Item = { id: sql`p.id`, parentId: sql`p.parent_id` }

/** SQL for an attribute of a product; a variant that lacks it has that of its parent. */
const ownOrInherited = ({ id, parentId }: Item, key: string) =>
  sql`ifnull(${attributeOf(id, key)}, ${attributeOf(parentId, key)})`

const generalMinimum = (ownerId: SQLWrapper | string) => sql`coalesce(
    ${subSelect`select stock_minimo_general from configuracion_global
      where user_id = ${ownerId} and is_deleted = 0 order by id limit 1`},
    ${businessSettings().stockMinimoGeneral})`

/**
 * The stock at which a product runs low: the one typed for it, else that of its business. Nothing where the minimum is
 * switched off.
 */
export const minimumStock = (item: Item, ownerId: SQLWrapper | string): SQL<number | null> => sql`case
  when ${ownOrInherited(item, AttributeKey.useStockMinimo)} is not 'false' then coalesce(
    (select case when trim(value) glob '[0-9.+-]*' then cast(value as real) end
      from (select ${attributeOf(item.id, AttributeKey.stockMinimo)} as value)),
    ${generalMinimum(ownerId)}) end`

/** The highest minimum that any product has. Products with more stock than that needn't be looked at one by one. */
const highestMinimum = (ownerId: string) => subSelect`select max(0, ${generalMinimum(ownerId)}, ifnull(
  (select max(cast(attribute_value as real)) from product_attributes
    where attribute_key = ${AttributeKey.stockMinimo} and is_deleted = 0), 0))`

/** Whether a product has variants. Such a product never runs low itself: its variants do. */
export const hasVariants = ({ id }: Pick<Item, 'id'>): SQL =>
  sql`exists ${subSelect`select 1 from productos v where v.parent_id = ${id} and v.is_deleted = 0`}`

/**
 * Whether a product has pieces of its own. The stock of a kit follows from its components, that of a parent from its
 * variants.
 */
export const hasOwnStock = ({ id, isKit }: Pick<Item, 'id'> & { isKit: SQLWrapper }): SQL =>
  sql`(${isKit} is not 1 and not ${hasVariants({ id })})`

/** The products of a store that run low or are sold out (`is_out`), by the cached stock. */
export const shortProducts = (ownerId: string, tiendaId: string): SQL => sql`
  select p.id, p.nombre, p.created_at, s.stock_actual as stock, s.stock_actual <= 0 as is_out
  from stock_por_tienda s join productos p on p.id = s.producto_id
  where s.tienda_id = ${tiendaId} and s.stock_actual < ${UNLIMITED_STOCK}
    and s.stock_actual <= ${highestMinimum(ownerId)}
    and p.user_id = ${ownerId} and p.is_deleted = 0
    and (s.stock_actual <= 0 or s.stock_actual <= ${minimumStock(p, ownerId)})
    and ${ownOrInherited(p, AttributeKey.stockIlimitado)} is not 'true'
    and not ${hasVariants(p)}`
