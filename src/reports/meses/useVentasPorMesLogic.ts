import { cloudNow } from '../../database/cloud/cloudTime'
import { joinReads } from '../../database/live/joinReads'
import { useWorkplace } from '../../session/business/workplace'
import { useReport } from '../shared/useReport'
import { getAvailableYears } from '../shared/years'
import { readYearSales } from './monthSales'

const FAILED = 'Error al cargar los datos de ventas por mes'

/** The months of a year in the active store, and the years to choose from: always this one, too. */
export function useVentasPorMesLogic(year: number) {
  const { tiendaId } = useWorkplace()!
  const today = new Date(cloudNow()).getFullYear()
  const years = useReport(`años ${tiendaId}`, FAILED, () => getAvailableYears(tiendaId))
  const report = useReport(`${tiendaId} ${year}`, FAILED, () => readYearSales(tiendaId, year))
  const { data, error, retry } = joinReads({ years, sales: report })
  // The years stay to choose from while the figures of another one are read, or can't be read.
  const known = years.data ?? []
  const availableYears = known.includes(today) ? known : [today, ...known].sort((a, b) => b - a)
  return { ...report, data: data?.sales, error, retry, availableYears }
}
