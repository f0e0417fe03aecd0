import { useIsFocused } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import { useNewDocuments } from '../../documents/newDocuments'
import type { StockFilter } from '../../lib/routes'
import { NoStore } from '../../session/business/NoStore'
import { usePermissions } from '../../session/business/permissions'
import { DOCUMENT_RIGHTS, explainUnseen } from '../../session/business/unseenRecords'
import { Awning, IconButton, RoundButton, Screen, space, Unread, useIsWide } from '../../ui'
import { navigate, openMenu } from '../../ui/navigation'
import { useWhatsNew } from '../updates/useWhatsNewStore'
import { WhatsNewModal } from '../updates/WhatsNewModal'
import { ActivityCard } from './components/ActivityCard'
import { InvitationsNotice } from './components/InvitationsNotice'
import { PendingPurchasesCard } from './components/PendingPurchasesCard'
import { ProductSearch } from './components/ProductSearch'
import { Shortcuts } from './components/Shortcuts'
import { StockCard } from './components/StockCard'
import { UnsentNotice } from './components/UnsentNotice'
import { handleScanPress } from './handleScanPress'
import { seeAll } from './seeAll'
import { useDashboardLogic } from './useDashboardLogic'

const newRecords = [
  {
    route: 'AddClienteModal',
    label: 'Nuevo Cliente',
    icon: 'account-plus-outline',
    color: 'primary',
    permission: 'clientes_crear',
  },
  {
    route: 'SelectMovimientoTypeModal',
    label: 'Nuevo Movimiento',
    icon: 'file-document-plus-outline',
    color: 'purpleVibrant',
  },
  {
    route: 'AddGastoModal',
    label: 'Nuevo Gasto',
    icon: 'cash-minus',
    color: 'orangeWarning',
    permission: 'gastos_crear',
  },
] as const

/** The home page: what happened in the store, what is on its way, and what runs out. */
export function DashboardScreen() {
  const isFocused = useIsFocused()
  const isWide = useIsWide()
  const news = useWhatsNew()
  const { activeStoreId, activeStoreName, isOwner, isWithoutStore, canSeeCosts, ...data } =
    useDashboardLogic()

  const permissions = usePermissions()
  const newDocuments = useNewDocuments()
  const menu = newRecords
    .filter((item) => ('permission' in item ? permissions[item.permission] : newDocuments.length))
    .map(({ route, ...item }) => ({ ...item, onPress: () => navigate(route) }))

  const activity = data.canSeeActivity && (
    <ActivityCard
      recent={data.recent}
      canSeeCosts={canSeeCosts}
      unseen={explainUnseen(permissions, [...DOCUMENT_RIGHTS, 'gastos_crear'])}
      link={seeAll('ActivityHistory')}
    />
  )
  const purchases = !!data.purchases?.length && (
    <PendingPurchasesCard
      purchases={data.purchases}
      canSeeCosts={canSeeCosts}
      link={seeAll('Movimientos')}
      onOpen={(movimientoId) => navigate('DetallesDeMovimiento', { movimientoId })}
    />
  )
  const stockLink = (filter: StockFilter) => seeAll('Inventario', { filter })
  const low = data.canSeeProducts && (
    <StockCard kind="low" stock={data.stock?.low} link={stockLink('low_stock')} />
  )
  const out = data.canSeeProducts && (
    <StockCard kind="out" stock={data.stock?.out} link={stockLink('out_of_stock')} />
  )

  return (
    <>
      <Screen
        title={activeStoreName ?? (isWithoutStore ? 'Sin tienda seleccionada' : 'Cargando...')}
        leftTitle
        onTitlePress={() => navigate('SwitchStoreModal')}
        onMenu={openMenu}
        right={
          <IconButton icon="bell-outline" label="Notificaciones" onPress={() => navigate('Notificaciones')} />
        }
        awning={<Awning />}
        floating={!isWithoutStore && menu.length > 0 && <RoundButton label="Nuevo" menu={menu} />}
        scroll={!isWithoutStore}
        full
      >
        {isWithoutStore ? (
          <NoStore />
        ) : (
          <>
            <UnsentNotice />
            {isOwner && <InvitationsNotice />}
            {data.canSeeProducts && (
              <ProductSearch
                tiendaId={activeStoreId}
                onOpen={(productoId) => navigate('PreviewProductModal', { productoId })}
                onScan={handleScanPress}
              />
            )}
            <Shortcuts />
            {data.unread ? (
              <Unread error={data.unread.error} onRetry={data.unread.retry} />
            ) : isWide ? (
              <View style={styles.columns}>
                <View style={styles.column}>
                  {activity}
                  {out}
                </View>
                <View style={styles.column}>
                  {purchases}
                  {low}
                </View>
              </View>
            ) : (
              <>
                {activity}
                {purchases}
                {low}
                {out}
              </>
            )}
          </>
        )}
      </Screen>
      {/* Not over the wizard that a new owner is sent to. */}
      <WhatsNewModal {...news} visible={news.visible && isFocused && activeStoreId !== null} />
    </>
  )
}

const styles = StyleSheet.create({
  columns: { flexDirection: 'row', gap: space.xl },
  column: { flex: 1, gap: space.xl },
})
