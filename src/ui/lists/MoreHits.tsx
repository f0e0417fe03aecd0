import { StyleSheet } from 'react-native'
import { space } from '../look/measures'
import { Text } from '../parts/Text'

/** The last row of a search that shows only its first hits. */
export const MoreHits = () => (
  <Text color="textSecondary" style={styles.more}>
    Hay más: escribe otra palabra
  </Text>
)

const styles = StyleSheet.create({ more: { padding: space.l, textAlign: 'center' } })
