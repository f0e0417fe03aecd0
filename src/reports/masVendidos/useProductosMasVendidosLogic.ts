import { db } from '../../database'
import { readGoodsSold } from '../../ledger/periods/goodsSold'
import { useWorkplace } from '../../session/business/workplace'
import { useReport } from '../shared/useReport'
import { getPeriodRange, type RankingPeriod } from './rankingPeriods'

/** The first so many of what the active store sold in a period, each with its place. */
export function useProductosMasVendidosLogic(period: RankingPeriod = '30days', size = 10) {
  const { tiendaId } = useWorkplace()!
  const report = useReport(`${tiendaId} ${period}`, 'Error al cargar el ranking de productos', () =>
    readGoodsSold(db, { tiendaId, ...getPeriodRange(period) }),
  )
  const items = report.data?.slice(0, size).map((good, index) => ({ ...good, place: index + 1 }))
  return { ...report, items }
}
