import { Platform, StyleSheet } from 'react-native'
import { Card, type ColorName, Icon, type IconName, Rows, space, Text, Touch } from '../../../ui'
import { InView } from '../../../ui/pages/InView'

export interface Suggestion {
  label: string
  icon?: IconName
  color?: ColorName
  onPress: () => void
}

/** In browsers a press would first take the keyboard from the field, and the list would go before it is heard. */
const keepFocus = Platform.OS === 'web' ? { onMouseDown: (event: Event) => event.preventDefault() } : {}

/** What may be meant by the typing in the field above. */
export function Suggestions({ items }: { items: readonly Suggestion[] }) {
  if (!items.length) return null
  return (
    <InView {...keepFocus}>
      <Card>
        <Rows inset={0}>
          {items.map(({ label, icon, color, onPress }) => (
            <Touch key={label} onPress={onPress} style={styles.item}>
              {icon && <Icon name={icon} size={20} color={color ?? 'textSecondary'} />}
              <Text variant={color ? 'titleSmall' : 'bodyLarge'} color={color} style={styles.label}>
                {label}
              </Text>
            </Touch>
          ))}
        </Rows>
      </Card>
    </InView>
  )
}

const styles = StyleSheet.create({
  item: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 48,
    paddingHorizontal: space.l,
    paddingVertical: space.s,
  },
  label: { flex: 1 },
})
