import { StyleSheet } from 'react-native'
import { Text } from '../../ui'

/** Says in one line above the figures of a report what they count. */
export const ReportNote = ({ text }: { text: string }) => (
  <Text variant="bodySmall" color="textSecondary" style={styles.note}>
    {text}
  </Text>
)

const styles = StyleSheet.create({ note: { textAlign: 'center' } })
