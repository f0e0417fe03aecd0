import type { StyleProp, ViewStyle } from 'react-native'
import { Card } from '../lists/Card'
import { Text } from '../parts/Text'

interface UnreadCardProps {
  /** Why it could not be read: it is tried again by itself. */
  error?: Error
  style?: StyleProp<ViewStyle>
}

/** The card of a list item whose record isn't read yet, see `useLiveRow`. */
export const UnreadCard = ({ error, style }: UnreadCardProps) => (
  <Card padded style={style}>
    {error && <Text color="textSecondary">No se pudo leer.</Text>}
  </Card>
)
