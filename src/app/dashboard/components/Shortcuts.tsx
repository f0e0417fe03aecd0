import { StyleSheet, useWindowDimensions, View } from 'react-native'
import {
  bold,
  type ColorName,
  Icon,
  type IconName,
  radius,
  space,
  Text,
  Touch,
  useIsWide,
  useTones,
} from '../../../ui'
import { navigate } from '../../../ui/navigation'

const shortcuts = [
  { route: 'Inventario', label: 'Inventario', icon: 'package-variant-closed', color: 'primary' },
  { route: 'Gastos', label: 'Gastos', icon: 'cash-minus', color: 'orangeWarning' },
  { route: 'Movimientos', label: 'Movimientos', icon: 'swap-horizontal', color: 'purpleVibrant' },
] as const

/** The pages that are opened all day. */
export const Shortcuts = () => (
  <View style={styles.shortcuts}>
    {shortcuts.map(({ route, ...look }) => (
      <Tile key={route} {...look} onPress={() => navigate(route)} />
    ))}
  </View>
)

interface TileProps {
  label: string
  icon: IconName
  color: ColorName
  onPress: () => void
}

function Tile({ label, icon, color, onPress }: TileProps) {
  const isWide = useIsWide()
  const tone = useTones()[color]
  const { width, fontScale } = useWindowDimensions()
  // Where thirds are too narrow for the longest word, each takes the room of its own.
  const isTight = width < 360 * fontScale
  return (
    <Touch
      onPress={onPress}
      style={[
        styles.tile,
        isWide ? styles.wide : styles.narrow,
        isTight && styles.tight,
        { backgroundColor: tone.fill },
      ]}
    >
      <Icon name={icon} size={28} color={color} />
      <Text variant={isWide ? 'titleMedium' : 'labelMedium'} numberOfLines={1} style={bold}>
        {label}
      </Text>
    </Touch>
  )
}

const styles = StyleSheet.create({
  shortcuts: { flexDirection: 'row', gap: space.s },
  tile: { flex: 1, borderRadius: radius.card },
  narrow: {
    minHeight: 88,
    paddingVertical: space.m,
    paddingHorizontal: space.s,
    justifyContent: 'space-between',
  },
  tight: { flexBasis: 'auto' },
  wide: { minHeight: 72, flexDirection: 'row', alignItems: 'center', gap: space.l, paddingHorizontal: 20 },
})
