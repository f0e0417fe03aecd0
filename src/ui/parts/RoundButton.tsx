import { type ReactNode, useEffect, useState } from 'react'
import { Animated, Platform, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { floating, radius, space } from '../look/measures'
import { isMotionReduced } from '../look/motion'
import type { ColorName } from '../look/palette'
import { useTheme, useTones } from '../look/theme'
import { Shade } from '../windows/Shade'
import { Window } from '../windows/Window'
import { Circle } from './Circle'
import { Icon, type IconName } from './Icon'
import { Text } from './Text'
import { Touch } from './Touch'

interface MenuItem {
  label: string
  icon: IconName
  color?: ColorName
  onPress: () => void
}

interface RoundButtonProps {
  /** What it does, for people who can't see the icon. */
  label: string
  icon?: IconName
  onPress?: () => void
  /** A menu that opens in place of `onPress`. */
  menu?: MenuItem[]
}

/** The main action of a list, floating in the corner. */
export function RoundButton({ label, icon = 'plus', onPress, menu }: RoundButtonProps) {
  const { primary } = useTones()
  const insets = useSafeAreaInsets()
  const [isOpen, setOpen] = useState(false)
  const corner = { right: space.l + insets.right, bottom: space.l + insets.bottom }
  const round = [styles.round, floating, corner, { backgroundColor: primary.solid }]
  return (
    <>
      <Touch
        aria-label={label}
        aria-expanded={menu ? isOpen : undefined}
        onPress={menu ? () => setOpen(true) : onPress}
        style={round}
      >
        <Icon name={icon} size={30} color="white" />
      </Touch>
      {menu && isOpen && (
        <FloatingMenu label={label} items={menu} corner={corner} onClose={() => setOpen(false)}>
          <Touch aria-label="Cerrar" onPress={() => setOpen(false)} style={round}>
            <View style={styles.turned}>
              <Icon name="plus" size={30} color="white" />
            </View>
          </Touch>
        </FloatingMenu>
      )}
    </>
  )
}

interface FloatingMenuProps {
  label: string
  items: MenuItem[]
  corner: { right: number; bottom: number }
  onClose: () => void
  children: ReactNode
}

function FloatingMenu({ label, items, corner, onClose, children }: FloatingMenuProps) {
  const { colors } = useTheme()
  const [progress] = useState(() => new Animated.Value(0))
  useEffect(() => {
    if (isMotionReduced()) return progress.setValue(1)
    const spring = Animated.spring(progress, {
      toValue: 1,
      friction: 5,
      useNativeDriver: Platform.OS !== 'web',
    })
    spring.start()
    return () => spring.stop()
  }, [progress])
  return (
    <Window name={label} onClose={onClose}>
      <Shade onPress={onClose} />
      <View role="menu" style={[styles.menu, { right: corner.right, bottom: corner.bottom + 76 }]}>
        {items.map((item, index) => {
          // Items further up come from further below.
          const distance = 40 + 20 * (items.length - index)
          const translateY = progress.interpolate({ inputRange: [0, 1], outputRange: [distance, 0] })
          return (
            <Animated.View key={item.label} style={{ opacity: progress, transform: [{ translateY }] }}>
              <Touch
                role="menuitem"
                onPress={() => {
                  onClose()
                  // Waits until the menu has closed, so that it doesn't cover the next page.
                  setTimeout(item.onPress, 100)
                }}
                style={[styles.item, floating, { backgroundColor: colors.card }]}
              >
                <Text variant="titleMedium">{item.label}</Text>
                <Circle icon={item.icon} color={item.color} />
              </Touch>
            </Animated.View>
          )
        })}
      </View>
      {children}
    </Window>
  )
}

const styles = StyleSheet.create({
  round: {
    position: 'absolute',
    width: 60,
    height: 60,
    borderRadius: 30,
    alignItems: 'center',
    justifyContent: 'center',
  },
  turned: { transform: [{ rotate: '45deg' }] },
  menu: { position: 'absolute', alignItems: 'flex-end', gap: space.m },
  item: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    height: 56,
    paddingLeft: 20,
    paddingRight: space.s,
    borderRadius: radius.round,
  },
})
