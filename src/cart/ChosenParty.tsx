import { StyleSheet, View } from 'react-native'
import { bold, Icon, IconButton, type IconName, radius, space, Text, useTones } from '../ui'
import { useSurface } from '../ui/look/surface'

interface ChosenPartyProps {
  icon: IconName
  nombre: string
  /** "Cliente seleccionado" */
  label: string
  /** "Quitar cliente" */
  removeLabel?: string
  /** Without it the choice is fixed, and has no button to take it away. */
  onRemove?: () => void
}

/** The chosen customer, supplier or store of a document, among the chips above its lines. */
export function ChosenParty({ icon, nombre, label, removeLabel, onRemove }: ChosenPartyProps) {
  const { primary } = useTones()
  const { paper } = useSurface()
  const color = onRemove ? 'primary' : 'textSecondary'
  return (
    <View
      style={[
        styles.party,
        onRemove ? { backgroundColor: primary.fill } : [styles.fixed, { backgroundColor: paper }],
      ]}
    >
      <Icon name={icon} color={color} size={20} />
      <View style={styles.words}>
        <Text variant="labelMedium" numberOfLines={1} style={bold}>
          {nombre}
        </Text>
        <Text variant="labelSmall" color={color} numberOfLines={1}>
          {label}
        </Text>
      </View>
      {onRemove && <IconButton icon="close" label={removeLabel!} onPress={onRemove} />}
    </View>
  )
}

const styles = StyleSheet.create({
  party: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    maxWidth: 252,
    paddingLeft: space.l,
    borderRadius: radius.field,
  },
  fixed: { minHeight: 48, paddingRight: space.l },
  words: { flexShrink: 1 },
})
