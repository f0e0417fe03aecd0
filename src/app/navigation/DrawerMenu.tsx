import { type DrawerContentComponentProps, useDrawerStatus } from '@react-navigation/drawer'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { usePermissions } from '../../session/business/permissions'
import { Divider, space, useIsWide } from '../../ui'
import { drawerMenu, type MenuEntry, sidebarFoot, sidebarMenu, visibleEntries } from './menu'
import { NavItem } from './NavItem'
import { StoreHeader } from './StoreHeader'
import { SyncStatus } from './SyncStatus'
import { useTallerActive } from './useTallerActive'

/** The way to every section: the drawer of a phone, the sidebar of a wide window. */
export function DrawerMenu({ state, navigation }: DrawerContentComponentProps) {
  const isWide = useIsWide()
  const isOpen = useDrawerStatus() === 'open' || isWide
  const insets = useSafeAreaInsets()
  const visitor = {
    permissions: usePermissions(),
    isTallerActive: useTallerActive(),
    routes: state.routeNames,
  }
  const list = (menu: MenuEntry[]) =>
    visibleEntries(menu, visitor).map((entry) => (
      <NavItem
        key={entry.route}
        entry={entry}
        isReachable={isOpen}
        isActive={state.routeNames[state.index] === entry.route}
        onPress={() => navigation.navigate(entry.route)}
      />
    ))
  return (
    <View style={[styles.menu, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
      {isWide && <StoreHeader />}
      <ScrollView contentContainerStyle={styles.list}>{list(isWide ? sidebarMenu : drawerMenu)}</ScrollView>
      <Divider />
      {isWide && <View style={styles.list}>{list(sidebarFoot)}</View>}
      <SyncStatus isReachable={isOpen} />
    </View>
  )
}

const styles = StyleSheet.create({
  menu: { flex: 1 },
  list: { gap: space.xs, padding: space.m },
})
