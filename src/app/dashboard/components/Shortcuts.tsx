import { StyleSheet, View } from 'react-native'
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
  { route: 'Documentos', label: 'Movimientos', icon: 'swap-horizontal', color: 'purpleVibrant' },
] as const

/** The pages that are opened all day. */
export function Shortcuts({ routes }: { routes: string[] }) {
  const known = shortcuts.filter(({ route }) => routes.includes(route))
  if (!known.length) return null
  return (
    <View style={styles.shortcuts}>
      {known.map(({ route, ...look }) => (
        <Tile key={route} {...look} onPress={() => navigate(route)} />
      ))}
    </View>
  )
}

interface TileProps {
  label: string
  icon: IconName
  color: ColorName
  onPress: () => void
}

function Tile({ label, icon, color, onPress }: TileProps) {
  const isWide = useIsWide()
  const tone = useTones()[color]
  return (
    <Touch
      onPress={onPress}
      style={[styles.tile, isWide ? styles.wide : styles.narrow, { backgroundColor: tone.fill }]}
    >
      <Icon name={icon} size={28} color={color} />
      <Text variant={isWide ? 'titleMedium' : 'labelMedium'} numberOfLines={1} style={bold}>
        {label}
      </Text>
    </Touch>
  )
}

const styles = StyleSheet.create({
  shortcuts: { flexDirection: 'row', gap: space.m },
  tile: { flex: 1, borderRadius: radius.card },
  narrow: { minHeight: 88, padding: space.m, justifyContent: 'space-between' },
  wide: { minHeight: 72, flexDirection: 'row', alignItems: 'center', gap: space.l, paddingHorizontal: 20 },
})
