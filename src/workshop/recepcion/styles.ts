import { StyleSheet } from 'react-native'
import { space } from '../../ui'

/** What the cards of the receipt have in common. */
export const styles = StyleSheet.create({
  card: { gap: space.l },
  field: { gap: 6 },
  row: { flexDirection: 'row', gap: space.m },
  chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s },
  grow: { flex: 1 },
  none: { padding: space.l, textAlign: 'center' },
})
