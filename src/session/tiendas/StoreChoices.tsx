import { StyleSheet, View } from 'react-native'
import type { Tienda } from '../../database/tables'
import { bold, Icon, radius, space, spokenLabel, Text, Touch, Unread, useTheme, useTones } from '../../ui'
import { useActiveStore } from '../business/useActiveStore'
import { useAllowedStores } from './tiendasQueries'

/** The stores that the user may enter. Choosing one makes it the store he works in. */
export function StoreChoices({ onChosen }: { onChosen: () => void }) {
  const { data: stores, error, retry } = useAllowedStores()
  const activeStoreId = useActiveStore((state) => state.activeStoreId)
  const choose = async (tienda: Tienda) => {
    await useActiveStore.getState().setActiveStore(tienda, tienda.userId)
    onChosen()
  }
  if (!stores) {
    return (
      <View style={styles.unread}>
        <Unread error={error} onRetry={retry} />
      </View>
    )
  }
  if (!stores.length) {
    return (
      <Text color="textSecondary" style={styles.none}>
        No hay sucursales disponibles
      </Text>
    )
  }
  return (
    <View role="radiogroup" style={styles.list}>
      {stores.map((tienda) => (
        <StoreChoice
          key={tienda.id}
          tienda={tienda}
          isActive={tienda.id === activeStoreId}
          onPress={() => choose(tienda)}
        />
      ))}
    </View>
  )
}

interface StoreChoiceProps {
  tienda: Tienda
  isActive: boolean
  onPress: () => void
}

function StoreChoice({ tienda, isActive, onPress }: StoreChoiceProps) {
  const { colors } = useTheme()
  const { primary } = useTones()
  const look = isActive
    ? { backgroundColor: primary.fill, borderColor: primary.ink }
    : { backgroundColor: colors.background, borderColor: 'transparent' }
  return (
    <Touch
      role="radio"
      aria-checked={isActive}
      aria-label={spokenLabel(tienda.nombre, tienda.direccion)}
      onPress={onPress}
      style={[styles.choice, look]}
    >
      <Icon name="store-outline" color={isActive ? 'primary' : 'textSecondary'} />
      <View style={styles.words}>
        <Text variant="titleSmall" color={isActive ? 'primary' : 'text'} style={isActive && bold}>
          {tienda.nombre}
        </Text>
        {!!tienda.direccion && (
          <Text variant="bodySmall" color="textSecondary" numberOfLines={1}>
            {tienda.direccion}
          </Text>
        )}
      </View>
      {isActive && <Icon name="check-circle" color="primary" />}
    </Touch>
  )
}

const styles = StyleSheet.create({
  unread: { minHeight: 180 },
  none: { padding: space.xl, textAlign: 'center' },
  list: { gap: space.s },
  choice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 64,
    paddingHorizontal: 14,
    paddingVertical: space.s,
    borderWidth: 2,
    borderRadius: radius.card,
  },
  words: { flex: 1 },
})
