import { sql } from 'drizzle-orm'
import { db } from '../../database'

export const MONTHS = [
  'Enero',
  'Febrero',
  'Marzo',
  'Abril',
  'Mayo',
  'Junio',
  'Julio',
  'Agosto',
  'Septiembre',
  'Octubre',
  'Noviembre',
  'Diciembre',
] as const

/** In local time. `new Date(26, 0)` would be in 1926. */
const startOfYear = (year: number) => new Date(2000, 0).setFullYear(year)

/** The months of a year in local time, for `readPeriods`. */
export const monthsOf = (year: number) => ({
  starts: MONTHS.map((_, month) => new Date(year, month).getTime()),
  end: startOfYear(year + 1) - 1,
})

/** The years in which a store has records of any kind, latest first. */
export async function getAvailableYears(tiendaId: string): Promise<number[]> {
  const years: number[] = []
  let before = Number.MAX_SAFE_INTEGER
  while (true) {
    // From year to year: the index finds the latest record before each, however many there are.
    const [record] = await db.values<[fecha: number | null]>(sql`select max(fecha) from (
      select * from (select fecha from movimientos
        where tienda_id = ${tiendaId} and is_deleted = 0 and fecha < ${before} order by fecha desc limit 1)
      union all select * from (select fecha from gastos
        where tienda_id = ${tiendaId} and is_deleted = 0 and fecha < ${before} order by fecha desc limit 1))`)
    const latest = record?.[0] ?? undefined
    // Instalments don't name their store, so only those are read that may prove a year in which nothing else happened.
    const after = latest === undefined ? 0 : startOfYear(new Date(latest).getFullYear() + 1)
    const [abono] = await db.values<[fecha: number]>(sql`select a.fecha
      from abonos a cross join movimientos m on m.id = a.movimiento_id
      where m.tienda_id = ${tiendaId} and a.is_deleted = 0 and a.fecha >= ${after} and a.fecha < ${before}
      order by a.fecha desc limit 1`)
    const fecha = abono?.[0] ?? latest
    if (!fecha) return years
    const year = new Date(fecha).getFullYear()
    years.push(year)
    before = startOfYear(year)
  }
}
