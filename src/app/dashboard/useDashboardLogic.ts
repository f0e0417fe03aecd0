import { useEffect } from 'react'
import { useLive } from '../../database'
import { joinReads } from '../../database/live/joinReads'
import { startOfDay } from '../../lib/dates'
import { seesActivity, useActivity } from '../../reports/actividad/useActivity'
import { usePermissions } from '../../session/business/permissions'
import { useActiveStore } from '../../session/business/useActiveStore'
import { useAuthStore } from '../../session/business/useAuthStore'
import { useDatabaseSelectionStore } from '../../session/business/useDatabaseSelectionStore'
import { useHasStore } from '../../session/business/useHasStore'
import { useCloudNow } from '../../session/useCloudNow'
import { navigate } from '../../ui/navigation'
import { queryPendingPurchases } from './dashboardQueries'
import { FEED_LENGTH, RECENT } from './recentActivity'
import { queryStockSummary, toStockLists } from './stockSummary'

/** What the home page shows of the active store. Parts that aren't read yet are undefined. */
export function useDashboardLogic() {
  const user = useAuthStore((state) => state.user)
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId)
  const { activeStoreId, activeStoreName, loadActiveStore } = useActiveStore()
  const permissions = usePermissions()
  const { isOwner, compras_ver, productos_ver, precios_compra_ver } = permissions
  // To the day: each new value starts a new query. `recentActivity` drops what is too old by now.
  const since = useCloudNow(startOfDay) - RECENT

  useEffect(() => {
    if (ownerId && user) void loadActiveStore(ownerId)
  }, [ownerId, user, loadActiveStore])

  const isWithoutStore = useHasStore().hasStore === false
  useEffect(() => {
    if (isWithoutStore && isOwner) navigate('Bienvenida')
  }, [isWithoutStore, isOwner])

  const ofStore = <Query>(query: (tiendaId: string) => Query) =>
    activeStoreId ? query(activeStoreId) : undefined
  const recent = useActivity(activeStoreId, since, FEED_LENGTH)
  const purchases = useLive(compras_ver ? ofStore(queryPendingPurchases) : undefined, {
    keep: true,
  })
  const stock = useLive(
    ownerId && productos_ver ? ofStore((id) => queryStockSummary(ownerId, id)) : undefined,
    { keep: true },
  )

  const all = joinReads({
    recent,
    stock: productos_ver ? stock : undefined,
    purchases: compras_ver ? purchases : undefined,
  })
  return {
    activeStoreId,
    activeStoreName,
    isOwner,
    isWithoutStore,
    canSeeActivity: seesActivity(permissions),
    canSeeProducts: productos_ver,
    canSeeCosts: precios_compra_ver,
    /** The reads with their error and `retry`, when one of them has failed. */
    unread: all.error && !all.data ? all : undefined,
    recent: recent.data,
    purchases: purchases.data,
    stock: stock.data && toStockLists(stock.data),
  }
}
