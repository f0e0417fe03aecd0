import { StyleSheet, View } from 'react-native'
import { bold, Chip, Icon, IconButton, Notice, radius, space, Text, useTones } from '../../ui'
import { Filters } from '../../ui/Filters'
import { remindOfDebt } from './reminders'
import { useClientDebt, useCliente } from './ventasQueries'

interface CartHeadProps {
  clienteId: string | null
  onAddCliente: () => void
  onRemoveCliente: () => void
  /** Only for a payment plan that is stored. */
  onAddAbono?: () => void
  onMore: () => void
}

/** Who buys, what he owes, and what else a sale can have. */
export function CartHead({ clienteId, onAddCliente, onRemoveCliente, onAddAbono, onMore }: CartHeadProps) {
  const cliente = useCliente(clienteId)
  const debt = useClientDebt(clienteId)
  return (
    <>
      <Filters>
        {cliente ? (
          <ChosenCliente nombre={cliente.nombre} onRemove={onRemoveCliente} />
        ) : (
          <Chip icon="account-plus-outline" label="Añadir Cliente" onPress={onAddCliente} />
        )}
        {onAddAbono && <Chip icon="cash-plus" label="Añadir Abono" onPress={onAddAbono} />}
        <Chip icon="dots-horizontal" label="Más opciones" onPress={onMore} />
      </Filters>
      {cliente && debt > 0 && (
        <Notice
          color="orangeWarning"
          action={{ label: 'Recordar', onPress: () => remindOfDebt(cliente, debt) }}
        >{`Con deuda vencida de $${debt.toFixed(2)}`}</Notice>
      )}
    </>
  )
}

function ChosenCliente({ nombre, onRemove }: { nombre: string; onRemove: () => void }) {
  const { primary } = useTones()
  return (
    <View style={[styles.cliente, { backgroundColor: primary.fill }]}>
      <Icon name="account" color="primary" size={20} />
      <View style={styles.words}>
        <Text variant="labelMedium" numberOfLines={1} style={bold}>
          {nombre}
        </Text>
        <Text variant="labelSmall" color="primary" numberOfLines={1}>
          Cliente seleccionado
        </Text>
      </View>
      <IconButton icon="close" label="Quitar cliente" onPress={onRemove} />
    </View>
  )
}

const styles = StyleSheet.create({
  cliente: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    maxWidth: 252,
    paddingLeft: space.l,
    borderRadius: radius.field,
  },
  words: { flexShrink: 1 },
})
