import { db } from '../../database'
import { type GoodSold, readCostOfGoods, readGoodsSold } from '../../ledger/periods/goodsSold'
import { sumMoney } from '../../lib/money'
import { sumQuantities } from '../../lib/quantities'
import { findIn } from '../../lib/text'
import type { DateRange } from '../shared/periods'

/** What a good brought in and what it cost. */
export interface GoodProfit extends GoodSold {
  ganancia: number
  /** Of what it brought in, in percent. */
  margen: number
}

export type GoodsOrder = 'ingresos' | 'unidades' | 'ganancia' | 'margen'

const percentOf = (part: number, whole: number) => (whole > 0 ? (part * 100) / whole : 0)

export async function readGoodsReport(tiendaId: string, range: DateRange): Promise<GoodProfit[]> {
  const days = { tiendaId, ...range }
  const [goods, costs] = await Promise.all([readGoodsSold(db, days), readCostOfGoods(db, days)])
  return goods.map((good) => {
    const ganancia = sumMoney([good.facturacion, -(costs.get(good.id) ?? 0)])
    return { ...good, ganancia, margen: percentOf(ganancia, good.facturacion) }
  })
}

const orders: Record<GoodsOrder, (good: GoodProfit) => number> = {
  ingresos: ({ facturacion }) => facturacion,
  unidades: ({ unidades }) => unidades,
  ganancia: ({ ganancia }) => ganancia,
  margen: ({ margen }) => margen,
}

/** The goods that fit the search, those with the greatest figure first, and their sums. */
export function listGoods(goods: readonly GoodProfit[], search: string, order: GoodsOrder) {
  const value = orders[order]
  const items = [...findIn(goods, search, ({ nombre }) => [nombre])].sort((a, b) => value(b) - value(a))
  const totalFacturado = sumMoney(items.map(({ facturacion }) => facturacion))
  const gananciaTotal = sumMoney(items.map(({ ganancia }) => ganancia))
  return {
    items,
    totalFacturado,
    totalUnidades: sumQuantities(items.map(({ unidades }) => unidades)),
    gananciaTotal,
    margenPromedio: percentOf(gananciaTotal, totalFacturado),
  }
}
