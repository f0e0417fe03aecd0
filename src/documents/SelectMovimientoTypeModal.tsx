import { StyleSheet, View } from 'react-native'
import { Circle, radius, Sheet, space, Text, Touch, useTheme } from '../ui'
import { navigate, useSheetRoute } from '../ui/navigation'
import { useNewDocuments } from './newDocuments'

/** The way to each new document that the user may make. */
export function SelectMovimientoTypeModal() {
  const { close, sheet } = useSheetRoute()
  const { colors } = useTheme()
  const documents = useNewDocuments()
  return (
    <Sheet
      {...sheet}
      icon="swap-horizontal-bold"
      title="Nuevo Movimiento"
      subtitle="Selecciona la operación que deseas realizar"
    >
      <View style={styles.grid}>
        {documents.map(({ label, route, icon, color }) => (
          <Touch
            key={route}
            aria-label={label}
            onPress={async () => {
              await close()
              navigate(route)
            }}
            style={[styles.tile, { backgroundColor: colors.background }]}
          >
            <Circle icon={icon} color={color} size={44} />
            <Text variant="titleSmall" style={styles.label}>
              {label}
            </Text>
          </Touch>
        ))}
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: space.m },
  tile: {
    flexGrow: 1,
    flexBasis: '40%',
    alignItems: 'center',
    gap: space.s,
    padding: space.l,
    borderRadius: radius.card,
  },
  label: { textAlign: 'center' },
})
