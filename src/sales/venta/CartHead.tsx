import { ChosenParty } from '../../cart/ChosenParty'
import { plainMoney } from '../../lib/money'
import { Chip, Filters, Notice } from '../../ui'
import { remindOfDebt } from './payment/reminders'
import { useClientDebt, useCliente } from './ventasQueries'

interface CartHeadProps {
  clienteId: string | null
  onAddCliente: () => void
  onRemoveCliente: () => void
  /** Only for a payment plan that is stored. */
  onAddAbono?: () => void
  onMore: () => void
}

/** Above the lines of a sale: its customer and his debt, and the way to more options. */
export function CartHead({ clienteId, onAddCliente, onRemoveCliente, onAddAbono, onMore }: CartHeadProps) {
  const cliente = useCliente(clienteId)
  const { data: debt, error, retry } = useClientDebt(clienteId)
  return (
    <>
      <Filters>
        {cliente ? (
          <ChosenParty
            icon="account"
            nombre={cliente.nombre}
            label="Cliente seleccionado"
            removeLabel="Quitar cliente"
            onRemove={onRemoveCliente}
          />
        ) : (
          <Chip icon="account-plus-outline" label="Añadir Cliente" onPress={onAddCliente} />
        )}
        {onAddAbono && <Chip icon="cash-plus" label="Añadir Abono" onPress={onAddAbono} />}
        <Chip icon="dots-horizontal" label="Más opciones" onPress={onMore} />
      </Filters>
      {error && debt === undefined && (
        <Notice color="danger" action={{ label: 'Reintentar', onPress: retry! }}>
          No se pudo leer si el cliente debe algo.
        </Notice>
      )}
      {cliente && !!debt && (
        <Notice
          color="orangeWarning"
          action={{ label: 'Recordar', onPress: () => remindOfDebt(cliente, debt) }}
        >{`Debe ${plainMoney(debt)}`}</Notice>
      )}
    </>
  )
}
