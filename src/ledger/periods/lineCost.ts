import { type SQL, sql } from 'drizzle-orm'

/**
 * The cost of a line `l` at today's average cost, for queries that join its product as `p`. A kit's line costs 0,
 * because its components are lines of their own. Only a kit that was sold without components costs its own average.
 */
export const lineCost: SQL<number> = sql`l.cantidad * case
  when p.is_kit and exists (
    select 1 from movimiento_productos kit
    join movimiento_productos part on part.parent_id = kit.id and part.movimiento_id = kit.movimiento_id
    where kit.id = ifnull(nullif(l.parent_id, ''), l.id) and part.is_deleted = 0) then 0
  else coalesce(p.precio_compra_promedio,
    (select s.precio_compra_promedio from servicios s where s.id = l.producto_id), 0) end`

/** The summed cost of all lines of these documents, each multiplied by `factor`. */
export const costOfLines = (documents: SQL, factor: SQL = sql`1`): SQL<number> => sql`(
  select total(${lineCost} * (${factor})) from movimiento_productos l left join productos p on p.id = l.producto_id
  where l.movimiento_id in (${documents}) and l.is_deleted = 0)`
