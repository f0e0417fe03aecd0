import { Empty, MainAction, Unread } from '../../ui'
import { navigate } from '../../ui/navigation'
import { NoStore } from './NoStore'
import { useHasStore } from './useHasStore'

/** Stands in place of what belongs to the active store while there is none. */
export function ChooseStore() {
  const { data, hasStore, error, retry } = useHasStore()
  if (!data) return <Unread error={error} onRetry={retry} />
  if (hasStore === false) return <NoStore />
  return (
    <Empty icon="store" title="Sin tienda seleccionada" text="Selecciona una tienda para continuar.">
      <MainAction label="Seleccionar Tienda" onPress={() => navigate('SwitchStoreModal')} />
    </Empty>
  )
}
