import { ScrollView, StyleSheet, View } from 'react-native'
import { IconButton, radius, Shade, space, Text, useTheme, Window } from '../../ui'
import { StoreChoices } from './StoreChoices'

interface SwitchStoreModalWebProps {
  visible: boolean
  onClose: () => void
}

/** Drops down from the store at the top of the sidebar, which only wide windows have. */
export function SwitchStoreModalWeb({ visible, onClose }: SwitchStoreModalWebProps) {
  const { colors } = useTheme()
  return (
    <Window name="Seleccionar Tienda" visible={visible} animationType="fade" onClose={onClose}>
      <Shade onPress={onClose} />
      <View style={[styles.panel, { backgroundColor: colors.card }]}>
        <View style={styles.header}>
          <Text variant="titleLarge" role="heading" style={styles.title}>
            Seleccionar Tienda
          </Text>
          <IconButton icon="close" label="Cerrar" onPress={onClose} />
        </View>
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.list}>
          <StoreChoices onChosen={onClose} />
        </ScrollView>
      </View>
    </Window>
  )
}

const styles = StyleSheet.create({
  panel: {
    position: 'absolute',
    top: 72,
    left: space.m,
    width: 320,
    maxHeight: 500,
    borderRadius: radius.card,
  },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: space.l,
    paddingRight: space.xs,
    paddingTop: space.xs,
  },
  title: { flex: 1 },
  list: { padding: space.m, paddingTop: space.s },
})
