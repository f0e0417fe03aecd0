import { type SQL, sql } from 'drizzle-orm'
import type { Reader } from '../database'
import { selectIds } from '../database/query/selectIds'
import {
  filtrosObjetivoObj,
  type MetaVenta,
  needsTienda,
  needsUsuario,
  type Usuario,
} from '../database/tables'
import { centsOf } from '../ledger/centsOf'
import { type IncomeScope, incomeIn } from '../ledger/periods/income'
import { idsOfSeller, queryUsuarios } from '../ledger/periods/sellers'
import { DAY, HOUR } from '../lib/dates'
import { groupBy } from '../lib/groupBy'
import { roundMoney } from '../lib/money'
import { roundQuantity } from '../lib/quantities'

/** How far a goal has come. */
export interface ProgresoMeta {
  /** Pesos, units or sales. */
  montoActual: number
  /** How much of the target that is, in whole percent. */
  porcentaje: number
  restante: number
  cumplida: boolean
  superada: boolean
  diasRestantes: number
  /** The hours that are left besides those whole days. */
  horasRestantes: number
}

/** The columns that decide which records a goal counts, apart from its period. */
export const SCOPE_COLUMNS = [
  'tipoObjetivo',
  'filtrosObjetivo',
  'tipoAmbito',
  'tiendaId',
  'usuarioId',
  'incluirTaller',
] as const

/** The sales, instalments and returns that a goal counts. */
export const scopeOf = (
  meta: MetaVenta,
  people: Usuario[],
  { start, end }: Pick<IncomeScope, 'start' | 'end'> = { start: meta.fechaInicio, end: meta.fechaFin },
): IncomeScope => ({
  start,
  end,
  ...(needsTienda(meta) && meta.tiendaId && { tiendaId: meta.tiendaId }),
  ...(needsUsuario(meta) &&
    meta.usuarioId && { vendedorIds: idsOfSeller(people, meta.usuarioId, meta.userId) }),
  withoutTaller: !meta.incluirTaller,
})

/** Whether a line `l` of the product `p`, or the service `s`, counts for a goal in units that is only for some goods. */
export function whereFiltered(meta: MetaVenta): SQL | undefined {
  const { productos, categorias, tiposArticulo, marcas } = filtrosObjetivoObj(meta)
  const conditions = [
    productos.length &&
      sql`l.producto_id in (${selectIds(productos)}) or p.parent_id in (${selectIds(productos)})`,
    categorias.length && sql`ifnull(p.categoria_id, s.categoria_id) in (${selectIds(categorias)})`,
    tiposArticulo.length &&
      sql`ifnull(p.tipo_articulo_id, s.tipo_articulo_id) in (${selectIds(tiposArticulo)})`,
    marcas.length && sql`ifnull(p.marca_id, s.marca_id) in (${selectIds(marcas)})`,
  ].filter((condition) => condition !== 0)
  return conditions.length ? sql`(${sql.join(conditions, sql` or `)})` : undefined
}

/** A query's `from`: the lines of the sales in `ingresos` whose units count. */
export const filteredLines = (filter: SQL): SQL => sql`ingresos
  cross join movimiento_productos l on l.movimiento_id = ingresos.venta and l.is_deleted = 0
  left join productos p on p.id = l.producto_id
  left join servicios s on s.id = l.producto_id and p.id is null
  where ${filter}`

/** What a goal has reached, as a column of a query that holds its period. */
function reached(meta: MetaVenta, people: Usuario[]): SQL {
  const income = incomeIn(scopeOf(meta, people, { start: sql`g.value->>1`, end: sql`g.value->>2` }))
  if (meta.tipoObjetivo === 'transacciones') return sql`(${income} select count(venta) from ingresos)`
  if (meta.tipoObjetivo !== 'unidades')
    return sql`(${income} select total(${centsOf(sql`amount`)}) / 100 from ingresos)`
  const filter = whereFiltered(meta)
  return filter
    ? sql`(${income} select total(l.cantidad) from ${filteredLines(filter)})`
    : sql`(${income} select total(m.unidades_totales) from ingresos
        cross join movimientos m on m.id = ingresos.venta)`
}

type Reached = [id: string, amount: number]

/**
 * What each goal has reached, also for `useLive`. Those that differ only in their period share a select: a shop that sets
 * itself a new goal each day has a thousand of them, and SQLite refuses a query that long.
 */
export function queryReached(metas: MetaVenta[], people: Usuario[]): SQL<Reached[]> {
  const alike = groupBy(metas, (meta) => SCOPE_COLUMNS.map((name) => meta[name]).join())
  const selects = [...alike.values()].map((group) => {
    const periods = group.map(({ id, fechaInicio, fechaFin }) => [id, fechaInicio, fechaFin])
    return sql`select g.value->>0, ${reached(group[0]!, people)} from json_each(${JSON.stringify(periods)}) g`
  })
  return sql`${sql.join(selects, sql` union all `)}`
}

/** How far a goal has come, by the rows of `queryReached`. A goal that they don't hold yet has reached nothing. */
export function toProgreso(
  { id, tipoObjetivo, montoObjetivo, fechaFin }: MetaVenta,
  reached: ReadonlyMap<string, number>,
  now: number,
): ProgresoMeta {
  const amount = Math.max(0, reached.get(id) ?? 0)
  const montoActual = tipoObjetivo === 'unidades' ? roundQuantity(amount) : roundMoney(amount)
  // Old records may lack a target.
  const target = montoObjetivo > 0 ? montoObjetivo : 1
  const porcentaje = Math.round((montoActual / target) * 100)
  const left = Math.max(0, fechaFin - now)
  return {
    montoActual,
    porcentaje,
    restante: roundQuantity(Math.max(0, target - montoActual)),
    cumplida: porcentaje >= 100,
    superada: porcentaje > 100,
    diasRestantes: Math.floor(left / DAY),
    horasRestantes: Math.floor((left % DAY) / HOUR),
  }
}

/** How far each of the goals has come. Inside a write the reader is its `tx`. */
export async function readProgresos(
  reader: Reader,
  metas: MetaVenta[],
  now: number,
): Promise<ProgresoMeta[]> {
  if (!metas.length) return []
  const people = await queryUsuarios(metas[0]!.userId, reader)
  const reached = new Map(await reader.values<Reached>(queryReached(metas, people)))
  return metas.map((meta) => toProgreso(meta, reached, now))
}

export const calcularProgresoMeta = async (reader: Reader, meta: MetaVenta, now: number) =>
  (await readProgresos(reader, [meta], now))[0]!
