import { type SQL, sql } from 'drizzle-orm'
import { db } from '../../database'
import { stockChange } from '../../database/stock/stockLines'
import { goodName } from '../../ledger/documents/goodName'
import { roundQuantity, sumQuantities } from '../../lib/quantities'
import { findIn } from '../../lib/text'
import type { DateRange } from '../shared/periods'

/** A line of a document. */
export interface StockMovement {
  /** Its index among all lines that were read. */
  id: number
  productoNombre: string
  tipoMovimiento: string
  fecha: number
  cantidad: number
  /** What it added to the stock. Nothing when it was only counted, ordered or broken. */
  cambio: number
  totalLinea: number
}

export interface StockMovements {
  /** Newest first. */
  lines: StockMovement[]
  /** How many documents there are of each type, those without lines too. */
  documents: Record<string, number>
}

type Row = [nombre: string, tipo: string, fecha: number, cantidad: number, cambio: number, precio: number]

/** As one text of `Row`s: a page gets a year of them faster that way. */
const queryLines = (documents: SQL) => sql`
  select json_group_array(json_array(nombre, tipo_movimiento, fecha, cantidad, cambio, precio_unitario)) from (
    select ${goodName('l')} as nombre, m.tipo_movimiento, m.fecha, l.cantidad, l.precio_unitario,
      iif(p.id is null or p.is_kit, 0, ${stockChange}) as cambio
    from (${documents}) m cross join movimiento_productos l on l.movimiento_id = m.id and l.is_deleted = 0
    left join productos p on p.id = l.producto_id
    left join servicios s on p.id is null and s.id = l.producto_id
    order by m.fecha desc, m.id, l.created_at, l.id)`

/** All that the documents of a store moved in a period. */
export async function readMovimientos(tiendaId: string, { from, to }: DateRange): Promise<StockMovements> {
  const documents = sql`select * from movimientos
    where tienda_id = ${tiendaId} and fecha >= ${from} and fecha <= ${to} and is_deleted = 0`
  const [[row], counts] = await Promise.all([
    db.values<[string]>(queryLines(documents)),
    db.values<[tipo: string, count: number]>(
      sql`select tipo_movimiento, count(*) from (${documents}) group by 1`,
    ),
  ])
  return { lines: (JSON.parse(row![0]) as Row[]).map(toMovement), documents: Object.fromEntries(counts) }
}

const toMovement = (
  [productoNombre, tipoMovimiento, fecha, cantidad, cambio, precio]: Row,
  id: number,
): StockMovement => ({
  id,
  productoNombre,
  tipoMovimiento,
  fecha,
  cambio,
  cantidad: Math.abs(cantidad),
  totalLinea: Math.abs(cantidad) * precio,
})

/** The movements of one type, or of all, whose product fits the search, and what they come to. */
export function listMovimientos(
  { lines, documents }: StockMovements,
  tipo: string | undefined,
  search: string,
) {
  const ofType = tipo ? lines.filter(({ tipoMovimiento }) => tipoMovimiento === tipo) : lines
  // Searches the names instead of the lines: a year has many lines, but few names.
  const found = new Set(
    findIn([...new Set(ofType.map(({ productoNombre }) => productoNombre))], search, (name) => [name]),
  )
  const entries = search ? ofType.filter(({ productoNombre }) => found.has(productoNombre)) : ofType
  const sum = (sign: 1 | -1) => sumQuantities(entries.map(({ cambio }) => Math.max(0, sign * cambio)))
  const [totalEntradas, totalSalidas] = [sum(1), sum(-1)]
  return {
    entries,
    totalEntradas,
    totalSalidas,
    balanceNeto: roundQuantity(totalEntradas - totalSalidas),
    totalMovimientos: tipo
      ? (documents[tipo] ?? 0)
      : Object.values(documents).reduce((total, count) => total + count, 0),
  }
}
