import { StyleSheet, View } from 'react-native'
import { bold, Icon, IconButton, type IconName, radius, space, Text, useTones } from '../../ui'

interface ChosenPartyProps {
  icon: IconName
  nombre: string
  /** "Cliente seleccionado" */
  label: string
  /** "Quitar cliente" */
  removeLabel: string
  onRemove: () => void
}

/** Who is on the other side of a document, among the chips above its lines. */
export function ChosenParty({ icon, nombre, label, removeLabel, onRemove }: ChosenPartyProps) {
  const { primary } = useTones()
  return (
    <View style={[styles.party, { backgroundColor: primary.fill }]}>
      <Icon name={icon} color="primary" size={20} />
      <View style={styles.words}>
        <Text variant="labelMedium" numberOfLines={1} style={bold}>
          {nombre}
        </Text>
        <Text variant="labelSmall" color="primary" numberOfLines={1}>
          {label}
        </Text>
      </View>
      <IconButton icon="close" label={removeLabel} onPress={onRemove} />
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
  words: { flexShrink: 1 },
})
