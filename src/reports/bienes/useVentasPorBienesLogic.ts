import { useMemo } from 'react'
import { useWorkplace } from '../../session/business/workplace'
import { getDateRange, type Period } from '../shared/periods'
import { useReport } from '../shared/useReport'
import { type GoodsOrder, listGoods, readGoodsReport } from './goodsReport'

/** The goods that the active store sold in a period, each with its place, and what they come to. */
export function useVentasPorBienesLogic(
  period: Period = 'month',
  search = '',
  sortBy: GoodsOrder = 'ingresos',
) {
  const { tiendaId } = useWorkplace()!
  const report = useReport(`${tiendaId} ${period}`, 'Error al cargar los datos de ventas por bienes', () =>
    readGoodsReport(tiendaId, getDateRange(period)),
  )
  const { data } = report
  const list = useMemo(() => {
    if (!data) return
    const { items, ...summary } = listGoods(data, search, sortBy)
    return { items: items.map((good, index) => ({ ...good, place: index + 1 })), summary }
  }, [data, search, sortBy])
  return { ...report, ...list }
}
