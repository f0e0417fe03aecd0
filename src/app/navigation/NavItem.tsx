import type { Ref } from 'react'
import { StyleSheet, type View } from 'react-native'
import { bold, Icon, radius, space, Text, Touch, useTheme, useTones } from '../../ui'
import type { MenuEntry } from './menu'

interface NavItemProps {
  entry: MenuEntry
  isActive: boolean
  /** The keyboard skips what lies in the closed drawer. */
  isReachable: boolean
  onPress: () => void
  ref?: Ref<View>
}

/** An entry of the drawer or the sidebar. */
export function NavItem({ entry, isActive, isReachable, onPress, ref }: NavItemProps) {
  const { colors } = useTheme()
  const { primary } = useTones()
  const color = isActive ? 'white' : 'text'
  return (
    <Touch
      ref={ref}
      onPress={onPress}
      role="link"
      tabIndex={isReachable ? 0 : -1}
      aria-current={isActive ? 'page' : undefined}
      style={[styles.item, isActive && { backgroundColor: primary.solid }]}
    >
      <Icon name={entry.icon} size={20} color={color} />
      <Text variant="labelMedium" style={[{ color: colors[color] }, isActive && bold]}>
        {entry.label}
      </Text>
    </Touch>
  )
}

const styles = StyleSheet.create({
  item: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 44,
    paddingHorizontal: space.m,
    borderRadius: radius.field,
  },
})
