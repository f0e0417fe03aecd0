import { useEffect, useMemo, useState } from 'react'
import { useLive } from '../database'
import { cloudNow } from '../database/cloud/cloudTime'
import { joinReads } from '../database/live/joinReads'
import type { MetaVenta } from '../database/tables'
import { queryUsuarios } from '../ledger/periods/sellers'
import { openBusiness } from '../session/business/workplace'
import { useCloudNow } from '../session/useCloudNow'
import { queryHistorial, queryMetas } from './metasQueries'
import { type ProgresoMeta, queryReached, toProgreso } from './progress'
import { isRenewable, renovarMetasRecurrentesSiExpiradas } from './renewal'
import { metaOf } from './results'

export type TabFiltro = 'activas' | 'cumplidas' | 'cerradas'
export type AmbitoFiltro = 'todas' | MetaVenta['tipoAmbito']

/** A goal with its figures. */
export interface Meta {
  id: string
  meta: MetaVenta
  progreso: ProgresoMeta
  /** A period of a recurring goal that is over. */
  isResult?: boolean
}

/** The goals of the business, always up to date, and which of them are shown. */
export function useMetasVentasLogic() {
  const ownerId = openBusiness()
  const [tabFiltro, setTabFiltro] = useState<TabFiltro>('activas')
  const [ambitoFiltro, setAmbitoFiltro] = useState<AmbitoFiltro>('todas')
  const current = useLive(queryMetas(ownerId))
  const past = useLive(tabFiltro === 'cerradas' ? queryHistorial(ownerId) : undefined)
  const people = useLive(queryUsuarios(ownerId))
  const results = useMemo(() => {
    const byId = new Map(current.data?.map((meta) => [meta.id, meta]))
    return past.data?.flatMap((result) => metaOf(result, byId.get(result.metaId)) ?? [])
  }, [current.data, past.data])
  const metas = useMemo(() => current.data && [...current.data, ...(results ?? [])], [current.data, results])
  const reached = useLive(metas?.length && people.data ? queryReached(metas, people.data) : undefined, {
    keep: true,
  })
  // Draws the page anew as time goes by: the cards tell how much is left.
  useCloudNow()
  const now = cloudNow()

  const isAnyDue = current.data?.some((meta) => isRenewable(meta, now))
  useEffect(() => {
    if (isAnyDue) void renovarMetasRecurrentesSiExpiradas(ownerId)
  }, [isAnyDue, ownerId])

  const amounts = new Map(reached.data)
  const isResult = new Set(results)
  const isRead = metas?.length === 0 || (metas && reached.data && (tabFiltro !== 'cerradas' || past.data))
  const { error, retry } = joinReads({
    current,
    past: tabFiltro === 'cerradas' ? past : undefined,
    people,
    reached,
  })
  return {
    tabFiltro,
    setTabFiltro,
    ambitoFiltro,
    setAmbitoFiltro,
    metas: {
      error,
      retry,
      data: isRead
        ? metas!
            // Results of past periods wait for their figures, which are read after them.
            .filter((meta) => !isResult.has(meta) || amounts.has(meta.id))
            .map(
              (meta): Meta => ({
                id: meta.id,
                meta,
                progreso: toProgreso(meta, amounts, now),
                isResult: isResult.has(meta),
              }),
            )
            .filter((item) => isInTab(item, tabFiltro, now))
            .filter(({ meta }) => ambitoFiltro === 'todas' || ambitoFiltro === meta.tipoAmbito)
        : undefined,
    },
  }
}

/** Whether a goal is listed in a tab. One that was reached and has ended stands in "Cumplidas" and in "Historial". */
function isInTab({ meta, progreso: { cumplida } }: Meta, tab: TabFiltro, now: number): boolean {
  const isClosed = !meta.activa || meta.fechaFin < now
  if (tab === 'cerradas') return isClosed
  return tab === 'cumplidas' ? cumplida : !isClosed && !cumplida
}
