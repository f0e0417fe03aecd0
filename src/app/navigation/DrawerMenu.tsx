import { type DrawerContentComponentProps, useDrawerStatus } from '@react-navigation/drawer'
import { useEffect, useRef } from 'react'
import { Platform, ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { usePermissions } from '../../session/business/permissions'
import { useTallerActive } from '../../session/business/useTallerActive'
import { Divider, space, useHasSidebar } from '../../ui'
import { navigate } from '../../ui/navigation'
import { drawerMenu, type MenuEntry, sidebarFoot, sidebarMenu, visibleEntries } from './menu'
import { NavItem } from './NavItem'
import { StoreHeader } from './StoreHeader'
import { SyncStatus } from './SyncStatus'

/** The way to every section: the drawer of a phone, the sidebar of a wide window. */
export function DrawerMenu({ state, navigation }: DrawerContentComponentProps) {
  const hasSidebar = useHasSidebar()
  const isOpen = useDrawerStatus() === 'open' || hasSidebar
  const insets = useSafeAreaInsets()
  const visitor = { permissions: usePermissions(), isTallerActive: useTallerActive() }
  const currentItem = useRef<View>(null)
  // The keyboard goes on in the menu, not on the page that it covers.
  useEffect(() => {
    if (isOpen && !hasSidebar && Platform.OS === 'web') currentItem.current?.focus()
  }, [isOpen, hasSidebar])
  const current = state.routeNames[state.index]
  const list = (menu: MenuEntry[]) =>
    visibleEntries(menu, visitor).map((entry) => (
      <NavItem
        key={entry.route}
        ref={entry.route === current ? currentItem : undefined}
        entry={entry}
        isReachable={isOpen}
        isActive={entry.route === current}
        onPress={() => {
          navigation.closeDrawer()
          if (entry.page || entry.route !== current) navigate(entry.page ?? entry.route)
        }}
      />
    ))
  return (
    <View role="navigation" style={[styles.menu, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
      {hasSidebar && <StoreHeader />}
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.list}>
        {list(hasSidebar ? sidebarMenu : drawerMenu)}
      </ScrollView>
      <Divider />
      {hasSidebar && <View style={styles.list}>{list(sidebarFoot)}</View>}
      <SyncStatus isReachable={isOpen} />
    </View>
  )
}

const styles = StyleSheet.create({
  menu: { flex: 1 },
  list: { gap: space.xs, padding: space.m },
})
