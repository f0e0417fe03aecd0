import { PartyPicker } from '../../../cart/PartyPicker'
import { queryClientes } from '../../../customers/clientes/clientesQueries'
import { usePermissions } from '../../../session/business/permissions'
import { useDatabaseSelectionStore } from '../../../session/business/useDatabaseSelectionStore'

interface ClientPickerProps {
  visible: boolean
  onClose: () => void
  onSelect: (clienteId: string | null) => void
  /** The sale needs a customer: it can't be for nobody in particular. */
  required: boolean
  /** Left out for users who may not create customers. */
  onCreate?: () => void
}

/** Asks which customer buys, or whether it is nobody in particular. */
export function ClientPicker({ required, onCreate, ...sheet }: ClientPickerProps) {
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId)
  const { clientes_ver } = usePermissions()
  return (
    <PartyPicker
      {...sheet}
      isPrivate={!clientes_ver}
      queryFor={(search) => queryClientes(ownerId ?? '', search)}
      icon="account-outline"
      title="Seleccionar Cliente"
      placeholder="Buscar por nombre o teléfono..."
      nobody={required ? undefined : { icon: 'account-off-outline', title: 'Público en General' }}
      create={onCreate && { label: 'Nuevo Cliente', onPress: onCreate }}
    />
  )
}
