import type { BottomTabBarProps } from '@react-navigation/bottom-tabs'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { radius, space } from '../look/measures'
import { useTheme, useTones } from '../look/theme'
import { bold } from '../look/type'
import { Icon, type IconName } from '../parts/Icon'
import { Text } from '../parts/Text'
import { Touch } from '../parts/Touch'

/**
 * The foot of a section with pages beside each other:
 * `<Tab.Navigator tabBar={(bar) => <BottomTabs {...bar} icons={{ Movimientos: 'file-document-outline' }} />}>`.
 * Each tab has the title of its page, or its route's name.
 */
export function BottomTabs({
  state,
  descriptors,
  navigation,
  icons,
}: BottomTabBarProps & { icons: Record<string, IconName> }) {
  const { colors } = useTheme()
  const { primary } = useTones()
  const insets = useSafeAreaInsets()
  return (
    <View
      role="tablist"
      style={[
        styles.bar,
        { paddingBottom: insets.bottom, backgroundColor: colors.card, borderTopColor: colors.border },
      ]}
    >
      {state.routes.map((route, index) => {
        const isChosen = index === state.index
        const color = isChosen ? 'primary' : 'textSecondary'
        const open = () => {
          const { defaultPrevented } = navigation.emit({
            type: 'tabPress',
            target: route.key,
            canPreventDefault: true,
          })
          if (!isChosen && !defaultPrevented) navigation.navigate(route.name, route.params)
        }
        return (
          <Touch key={route.key} role="tab" aria-selected={isChosen} onPress={open} style={styles.tab}>
            <View style={[styles.pill, isChosen && { backgroundColor: primary.fill }]}>
              <Icon name={icons[route.name] ?? 'circle-outline'} color={color} />
            </View>
            <Text variant="labelSmall" color={color} numberOfLines={1} style={isChosen && bold}>
              {descriptors[route.key]?.options.title ?? route.name}
            </Text>
          </Touch>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', borderTopWidth: StyleSheet.hairlineWidth },
  tab: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    height: 64,
    paddingHorizontal: space.xs,
  },
  pill: { width: 60, height: 32, alignItems: 'center', justifyContent: 'center', borderRadius: radius.round },
})
