import { StyleSheet, View } from 'react-native'
import { counted } from '../../lib/text'
import { MainAction, SecondAction, space, Text } from '../../ui'

interface GroupingBarProps {
  count: number
  onCancel: () => void
  onGroup: () => Promise<void>
}

/** Stands at the foot while products are chosen that become variants of one. */
export const GroupingBar = ({ count, onCancel, onGroup }: GroupingBarProps) => (
  <>
    <Text variant="titleSmall" aria-live="polite" style={styles.count}>
      {counted(count, 'seleccionado', 'seleccionados')}
    </Text>
    <View style={styles.buttons}>
      <SecondAction icon="close" label="Cancelar" onPress={onCancel} style={styles.button} />
      <MainAction
        icon="layers-plus"
        label={`Agrupar (${count})`}
        onPress={onGroup}
        disabled={count < 2}
        style={styles.button}
      />
    </View>
  </>
)

const styles = StyleSheet.create({
  count: { textAlign: 'center' },
  buttons: { flexDirection: 'row', gap: space.m },
  button: { flexGrow: 1, flexShrink: 1, minHeight: 56 },
})
