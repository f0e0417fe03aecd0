import { useLive } from '../../database'
import { useReadOnce } from '../../database/live/useReadOnce'
import { usePermissions } from '../../session/business/permissions'
import { useAllowedStores } from '../../session/tiendas/tiendasQueries'
import { type CorteDetail, queryCorte, readCorteDetail } from './detalleQueries'

/** A cut and its shift, as they are when the page is opened. A cut that is still on its way appears when it arrives. */
export function useDetalleCorteLogic(corteId: string) {
  const { data: cortes, ...cut } = useLive(queryCorte(corteId))
  const { isOwner } = usePermissions()
  const { data: stores } = useAllowedStores()
  const isForbidden = !isOwner && !!cortes?.[0] && !stores?.some(({ id }) => id === cortes[0]!.tiendaId)
  const found = isForbidden ? undefined : cortes?.[0]
  const detail = useReadOnce<CorteDetail | undefined>(found ? corteId : '', async () =>
    found ? readCorteDetail(found) : undefined,
  )
  return {
    corte: found,
    tiendaNombre: found?.tiendaNombre,
    detail: detail.data,
    isMissing: cortes?.length === 0,
    /** It is of a store where the user doesn't work. */
    isForbidden: isForbidden && !!stores,
    error: cut.error ?? detail.error,
    retry: cut.retry ?? detail.retry,
  }
}
