import { db } from '../src/database'
import type { Driver } from '../src/database/file/driver'
import { readGoodsSold } from '../src/ledger/periods/goodsSold'
import { calculateAnnualSummary } from '../src/reports/ganancias/annualSummary'
import { monthsOf } from '../src/reports/shared/years'
import { compare, type Measurement } from './compare'
import { END, STORES } from './data'
import { sellOnCredit } from './plans'

const tiendaId = STORES[0]!
const year = new Date(END).getFullYear()

/** Adds up each month in plain SQL, with simpler rules: each line costs its average, each instalment its share of its sale. */
async function addUpYear(driver: Driver) {
  const { starts, end } = monthsOf(year)
  const month = (table: string) =>
    starts.slice(1).reduce((sum, start) => `${sum} + (${table}.fecha >= ${start})`, '0')
  const during = (table: string) =>
    `${table}.fecha between ${starts[0]} and ${end} and ${table}.is_deleted = 0`
  const cost = 'sum(l.cantidad * p.precio_compra_promedio)'
  const goods = `join movimiento_productos l on l.movimiento_id = m.id and l.is_deleted = 0
    join productos p on p.id = l.producto_id`
  await driver.all(
    `select ${month('m')}, tipo_movimiento, sum(costo_total), count(*) from movimientos m
     where m.tienda_id = ? and ${during('m')} group by 1, 2`,
    [tiendaId],
  )
  await driver.all(
    `select ${month('m')}, ${cost} from movimientos m ${goods}
     where m.tienda_id = ? and m.tipo_movimiento = 'Venta' and ${during('m')} group by 1`,
    [tiendaId],
  )
  await driver.all(
    `select ${month('a')}, sum(a.monto), sum(a.monto * (select ${cost} from movimiento_productos l
       join productos p on p.id = l.producto_id where l.movimiento_id = m.id) / m.costo_total)
     from abonos a join movimientos m on m.id = a.movimiento_id where m.tienda_id = ? and ${during('a')} group by 1`,
    [tiendaId],
  )
  await driver.all(
    `select ${month('g')}, sum(importe) from gastos g where g.tienda_id = ? and ${during('g')} group by 1`,
    [tiendaId],
  )
}

const annual: Measurement = async (driver) => {
  await sellOnCredit()
  return compare('Profit and loss of a year', {
    form: { run: () => calculateAnnualSummary(tiendaId, year) },
    bare: { run: () => addUpYear(driver) },
    limit: 2,
    rounds: 10,
  })
}

const bestSellers: Measurement = (driver) =>
  compare('The best sellers of all time', {
    form: { run: () => readGoodsSold(db, { tiendaId, from: 0, to: END }) },
    bare: {
      run: () =>
        driver.all(
          `select l.producto_id, sum(l.cantidad), sum(l.cantidad * l.precio_unitario) from movimientos m
           join movimiento_productos l on l.movimiento_id = m.id and l.is_deleted = 0
           where m.tienda_id = ? and m.tipo_movimiento = 'Venta' and m.is_deleted = 0 group by 1 order by 2 desc`,
          [tiendaId],
        ),
    },
    limit: 2,
    rounds: 10,
  })

export const earnings: Measurement[] = [annual, bestSellers]
