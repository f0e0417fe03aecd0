import { db } from '../../database'
import { readPeriods } from '../../ledger/periods/periodMoney'
import { sumMoney } from '../../lib/money'
import { MONTHS, monthsOf } from '../shared/years'

/** What a store earned in a month. */
export interface MonthlyData {
  monthName: string
  /** What customers paid, less what they got back. */
  ventas: number
  costoMercancia: number
  /** Shown, but not in the balance: goods cost when they are sold. */
  compras: number
  gastos: number
  balance: number
  /** Whether any figure is not 0: other months get no card. */
  hasData: boolean
}

export interface AnnualSummary {
  ventasTotales: number
  costoTotal: number
  comprasTotales: number
  gastosTotales: number
  beneficioNeto: number
  /** All twelve months, also those without data. */
  monthsData: MonthlyData[]
}

export async function calculateAnnualSummary(tiendaId: string, year: number): Promise<AnnualSummary> {
  const months = await readPeriods(db, { tiendaId, ...monthsOf(year) })
  const monthsData = months.map((month, index): MonthlyData => {
    const ventas = sumMoney([month.ventas, month.devoluciones])
    const costoMercancia = sumMoney([month.costoVentas, month.costoDevoluciones])
    const { compras, gastos } = month
    return {
      monthName: MONTHS[index]!,
      ventas,
      costoMercancia,
      compras,
      gastos,
      balance: sumMoney([ventas, -costoMercancia, -gastos]),
      hasData: [ventas, costoMercancia, compras, gastos].some((amount) => amount !== 0),
    }
  })
  const total = (of: (month: MonthlyData) => number) => sumMoney(monthsData.map(of))
  return {
    ventasTotales: total(({ ventas }) => ventas),
    costoTotal: total(({ costoMercancia }) => costoMercancia),
    comprasTotales: total(({ compras }) => compras),
    gastosTotales: total(({ gastos }) => gastos),
    beneficioNeto: total(({ balance }) => balance),
    monthsData,
  }
}
