import { StyleSheet, View } from 'react-native'
import type { Ubicacion } from '../../database/tables'
import { Icon, IconButton, Link, SecondAction, Text } from '../../ui'

interface TrailProps {
  /** The location that is open, and those it lies in, outermost first. */
  trail: Ubicacion[]
  onOpen: (id: string | null) => void
}

/** The way back up: home, each level, and one level at a time. */
export function Trail({ trail, onOpen }: TrailProps) {
  const current = trail.at(-1)
  return (
    <View style={styles.trail}>
      <View style={styles.line}>
        <IconButton icon="home" label="Todas las ubicaciones" onPress={() => onOpen(null)} />
        {trail.map((place) => (
          <View key={place.id} style={styles.line}>
            <Icon name="chevron-right" size={18} color="textSecondary" />
            {place === current ? (
              <Text variant="titleMedium" style={styles.current}>
                {place.nombre}
              </Text>
            ) : (
              <Link label={place.nombre} onPress={() => onOpen(place.id)} />
            )}
          </View>
        ))}
      </View>
      <SecondAction
        label="Regresar"
        icon="arrow-left"
        onPress={() => onOpen(trail.at(-2)?.id ?? null)}
        style={styles.back}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  trail: { gap: 4 },
  line: { flexDirection: 'row', alignItems: 'center', flexWrap: 'wrap' },
  current: { paddingHorizontal: 4 },
  back: { alignSelf: 'flex-start' },
})
