import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useMemo, useState } from 'react'
import { useLive } from '../../database'
import { useRowPlaces } from '../../database/live/useLiveRows'
import { ordenesServicio } from '../../database/tables'
import { useWithClosedStores } from '../../ledger/closedStores'
import type { Workplace } from '../../session/business/workplace'
import { useCloudNow } from '../../session/useCloudNow'
import { useSettled } from '../../ui'
import { verificarYCorregirFoliosTaller } from '../tallerFolioService'
import {
  type ListChoices,
  orderIds,
  queryChosen,
  queryCounts,
  queryOrdenes,
  toMetrics,
} from './ordenesQueries'

/** The repairs of a store, and of those that were closed, as its list shows them: by tab, filter, search and order. */
export function useTallerLogic({ ownerId, tiendaId }: Pick<Workplace, 'ownerId' | 'tiendaId'>) {
  const tiendas = useWithClosedStores(tiendaId, ordenesServicio)
  const counts = useLive(tiendas && queryCounts(tiendas)).data
  const metrics = counts && toMetrics(counts)
  const total = metrics && metrics.totalEnTaller + metrics.totalEntregados
  // Corrects folios whenever the page shows or an order arrives: another phone may have given the same folio.
  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: it runs again when an order has come
    useCallback(() => void verificarYCorregirFoliosTaller(ownerId), [ownerId, total]),
  )
  const [choices, setChoices] = useState<ListChoices>({
    activeTab: 'en_taller',
    filtroEstadoTaller: 'todos',
    filtroGarantia: 'todos',
    ordenarPor: 'prioridad',
  })
  const [searchQuery, setSearchQuery] = useState('')
  const search = useSettled(searchQuery)

  const { data, ...read } = useLive(tiendas && queryChosen(tiendas, choices, search), { keep: true })
  const chosen = data?.[0]
  const now = useCloudNow()
  const ids = useMemo(() => chosen && orderIds(chosen, now), [chosen, now])
  return {
    ordenes: { ...read, data: useRowPlaces(ids, queryOrdenes) },
    /** Missing until they are read. */
    metrics,
    choices,
    choose: (choice: Partial<ListChoices>) => setChoices((before) => ({ ...before, ...choice })),
    searchQuery,
    setSearchQuery,
  }
}
