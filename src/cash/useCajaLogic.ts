import { useEffect, useMemo, useState } from 'react'
import { useLive } from '../database'
import { cloudNow } from '../database/cloud/cloudTime'
import { joinReads } from '../database/live/joinReads'
import { useLivePage } from '../database/live/useLivePage'
import { queryShiftMoney, toShiftMoney } from '../ledger/shifts/moneyQueries'
import { queryShift, toShift } from '../ledger/shifts/shifts'
import { useActiveStore } from '../session/business/useActiveStore'
import { useWorkplace } from '../session/business/workplace'
import { queryAjustes, queryCortes } from './cajaQueries'
import { openCaja } from './cajaService'
import { toSummary } from './recalculo/summary'

const AJUSTES = 20

/** The till of the active store, always up to date. */
export function useCajaLogic({ withCortes }: { withCortes: boolean }) {
  const tiendaId = useWorkplace()?.tiendaId
  const activeStoreName = useActiveStore((state) => state.activeStoreName)
  useEffect(() => {
    if (tiendaId) openCaja().catch((error) => console.error('[caja] the till could not be opened:', error))
  }, [tiendaId])
  const { turno, error, retry } = useTurno(tiendaId)
  const [ajustesShown, setAjustesShown] = useState(AJUSTES)
  const start = turno?.fechaInicioTurno
  const ajustes = useLive(
    tiendaId && start !== undefined ? queryAjustes(tiendaId, start).limit(ajustesShown + 1) : undefined,
    { keep: true },
  ).data
  return {
    activeStoreName,
    turno,
    error,
    retry,
    cajaAjustes: ajustes?.slice(0, ajustesShown),
    showMoreAjustes:
      ajustes && ajustes.length > ajustesShown ? () => setAjustesShown(2 * ajustesShown) : undefined,
    cortesHistoricos: useLivePage(tiendaId && withCortes ? queryCortes(tiendaId) : undefined),
  }
}

/** The current shift. After a cut the old one stays until the new one is read as a whole. */
function useTurno(tiendaId: string | undefined) {
  const [openedAt] = useState(cloudNow)
  const shift = useLive(tiendaId ? queryShift(tiendaId) : undefined)
  const row = shift.data?.[0]
  const start = row && toShift(row, openedAt).start
  const money = useLive(tiendaId && start !== undefined ? queryShiftMoney({ tiendaId, start }) : undefined)
  const rows = money.data
  const turno = useMemo(
    () => row && rows && { tiendaId, ...toSummary(toShift(row, openedAt), toShiftMoney(rows)) },
    [tiendaId, row, rows, openedAt],
  )
  const [last, setLast] = useState(turno)
  if (turno && turno !== last) setLast(turno)
  const { error, retry } = joinReads({ shift, money })
  return { turno: turno ?? (last?.tiendaId === tiendaId ? last : undefined), error, retry }
}
