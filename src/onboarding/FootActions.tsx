import { StyleSheet, View } from 'react-native'
import { type IconName, MainAction, radius, SecondAction, space } from '../ui'

interface FootAction {
  label: string
  icon?: IconName
  onPress: () => unknown
  disabled?: boolean
  busy?: boolean
}

/** The main button of a page, with a second one beside it, like "Cancelar". */
export function FootActions({ second, main }: { second?: FootAction; main: FootAction }) {
  return (
    <View style={styles.bar}>
      {second && <SecondAction {...second} style={styles.second} />}
      <MainAction {...main} style={styles.main} />
    </View>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', gap: space.m },
  second: { flex: 1, minHeight: 56, borderRadius: radius.card },
  main: { flex: 1.5 },
})
