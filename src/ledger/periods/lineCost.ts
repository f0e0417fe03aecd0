import { type SQL, sql } from 'drizzle-orm'

/**
 * What a line `l` costs at today's average, for queries that join its product `p`. A kit costs what its components cost,
 * which are lines of their own; its own average, which no purchase changes, counts only where it was sold without any.
 */
export const lineCost: SQL<number> = sql`l.cantidad * case
  when p.is_kit and exists (
    select 1 from movimiento_productos kit
    join movimiento_productos part on part.parent_id = kit.id and part.movimiento_id = kit.movimiento_id
    where kit.id = ifnull(nullif(l.parent_id, ''), l.id) and part.is_deleted = 0) then 0
  else coalesce(p.precio_compra_promedio,
    (select s.precio_compra_promedio from servicios s where s.id = l.producto_id), 0) end`

/** The cost of the lines of documents; `factor` says how each counts. */
export const costOfLines = (documents: SQL, factor: SQL = sql`1`): SQL<number> => sql`(
  select total(${lineCost} * (${factor})) from movimiento_productos l left join productos p on p.id = l.producto_id
  where l.movimiento_id in (${documents}) and l.is_deleted = 0)`
