import { sql } from 'drizzle-orm'
import { db } from '../../database'

export const MONTHS = [
  ...['Enero', 'Febrero', 'Marzo', 'Abril', 'Mayo', 'Junio', 'Julio'],
  ...['Agosto', 'Septiembre', 'Octubre', 'Noviembre', 'Diciembre'],
] as const

/** The months of a year in local time, for `readPeriods`. */
export const monthsOf = (year: number) => ({
  starts: MONTHS.map((_, month) => new Date(year, month).getTime()),
  end: new Date(year + 1, 0).getTime() - 1,
})

/** The years in which a store has records of any kind, latest first. */
export async function getAvailableYears(tiendaId: string): Promise<number[]> {
  const years: number[] = []
  let before = Number.MAX_SAFE_INTEGER
  while (true) {
    // From year to year: the index finds the latest record before each, however many there are.
    const [row] = await db.values<[fecha: number | null]>(sql`select max(fecha) from (
      select * from (select fecha from movimientos
        where tienda_id = ${tiendaId} and is_deleted = 0 and fecha < ${before} order by fecha desc limit 1)
      union all select * from (select fecha from gastos
        where tienda_id = ${tiendaId} and is_deleted = 0 and fecha < ${before} order by fecha desc limit 1)
      union all select * from (select a.fecha from abonos a cross join movimientos m on m.id = a.movimiento_id
        where m.tienda_id = ${tiendaId} and a.is_deleted = 0 and a.fecha < ${before} order by a.fecha desc limit 1))`)
    if (!row?.[0]) return years
    const year = new Date(row[0]).getFullYear()
    years.push(year)
    before = new Date(year, 0).getTime()
  }
}
