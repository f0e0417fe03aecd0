import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useMemo, useState } from 'react'
import { useLive } from '../../database'
import { useRowPlaces } from '../../database/useLiveRows'
import type { Workplace } from '../../session/business/workplace'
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

/** The repairs of a store as its list shows them: by tab, filter, search and order. */
export function useTallerLogic({ ownerId, tiendaId }: Pick<Workplace, 'ownerId' | 'tiendaId'>) {
  // The page stays alive below others, and meanwhile another phone may have sent the same folio.
  useFocusEffect(useCallback(() => void verificarYCorregirFoliosTaller(ownerId), [ownerId]))
  const [choices, setChoices] = useState<ListChoices>({
    activeTab: 'en_taller',
    filtroEstadoTaller: 'todos',
    filtroGarantia: 'todos',
    ordenarPor: 'prioridad',
  })
  const [searchQuery, setSearchQuery] = useState('')
  const search = useSettled(searchQuery)

  const { data, ...read } = useLive(queryChosen(tiendaId, choices, search), { keep: true })
  const chosen = data?.[0]
  const ids = useMemo(() => chosen && orderIds(chosen), [chosen])
  return {
    ordenes: { ...read, data: useRowPlaces(ids, queryOrdenes) },
    metrics: toMetrics(useLive(queryCounts(tiendaId)).data ?? []),
    choices,
    choose: (choice: Partial<ListChoices>) => setChoices((before) => ({ ...before, ...choice })),
    searchQuery,
    setSearchQuery,
  }
}
