import { StyleSheet, View } from 'react-native'
import { MainAction, SecondAction, space, Text } from '../../ui'

interface GroupingBarProps {
  count: number
  onCancel: () => void
  onGroup: () => Promise<void>
}

/** Stands at the foot while products are chosen that become variants of one. */
export const GroupingBar = ({ count, onCancel, onGroup }: GroupingBarProps) => (
  <View style={styles.bar}>
    <SecondAction icon="close" label="Cancelar" onPress={onCancel} />
    <View style={styles.count} aria-live="polite">
      <Text variant="titleLarge">{count}</Text>
      <Text variant="bodySmall" color="textSecondary">
        {count === 1 ? 'seleccionado' : 'seleccionados'}
      </Text>
    </View>
    <MainAction icon="layers-plus" label={`Agrupar (${count})`} onPress={onGroup} disabled={count < 2} />
  </View>
)

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  count: { flex: 1, alignItems: 'center' },
})
