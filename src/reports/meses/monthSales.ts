import { db } from '../../database'
import { readPeriods } from '../../ledger/periods/periodMoney'
import { roundMoney, sumMoney } from '../../lib/money'
import { MONTHS, monthsOf } from '../shared/years'

/** What customers paid in a month, for sales of any day. */
export interface MonthSales {
  monthName: string
  ingresos: number
  ganancia: number
  /** Sales paid at once, and instalments. */
  transacciones: number
  ticketPromedio: number
  /** Of the best month, from 0 to 1. */
  share: number
}

export interface YearSales {
  months: MonthSales[]
  facturacionAnual: number
  /** Of the months that brought in something. */
  promedioMensual: number
  /** The first, where several brought in the same. */
  mejorMes?: MonthSales
}

export async function readYearSales(tiendaId: string, year: number): Promise<YearSales> {
  const periods = await readPeriods(db, { tiendaId, ...monthsOf(year) })
  const best = Math.max(...periods.map(({ ventas }) => ventas))
  const months = periods.map(
    ({ ventas, costoVentas, transacciones }, index): MonthSales => ({
      monthName: MONTHS[index]!,
      ingresos: ventas,
      ganancia: sumMoney([ventas, -costoVentas]),
      transacciones,
      ticketPromedio: transacciones ? roundMoney(ventas / transacciones) : 0,
      share: best > 0 ? Math.max(0, ventas) / best : 0,
    }),
  )
  const facturacionAnual = sumMoney(months.map(({ ingresos }) => ingresos))
  return {
    months,
    facturacionAnual,
    promedioMensual: roundMoney(
      facturacionAnual / Math.max(1, months.filter(({ ingresos }) => ingresos > 0).length),
    ),
    mejorMes: months.find(({ ingresos }) => ingresos > 0 && ingresos === best),
  }
}
