import { StyleSheet, View } from 'react-native'
import { Text } from '../../ui'
import { bold, tabular } from '../../ui/look/type'

/** Where something stands in a ranking. */
export const Place = ({ value, medals }: { value: number; medals?: boolean }) => (
  <View style={styles.place}>
    <Text
      variant={medals && value <= 3 ? 'titleLarge' : 'labelMedium'}
      color="textSecondary"
      style={[bold, tabular]}
    >
      {(medals && ['🥇', '🥈', '🥉'][value - 1]) || `#${value}`}
    </Text>
  </View>
)

const styles = StyleSheet.create({ place: { minWidth: 40, alignItems: 'center' } })
