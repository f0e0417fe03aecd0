import { Sheet } from '../../ui'
import { useSheetRoute } from '../../ui/navigation'
import { StoreChoices } from './StoreChoices'

export function SwitchStoreModal() {
  const { close, sheet } = useSheetRoute()
  return (
    <Sheet
      {...sheet}
      icon="store-check-outline"
      title="Cambiar Sucursal"
      subtitle="Selecciona la sucursal activa para operar"
    >
      <StoreChoices onChosen={close} />
    </Sheet>
  )
}
