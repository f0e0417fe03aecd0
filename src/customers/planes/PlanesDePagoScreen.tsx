import { Allowed } from '../../session/business/Allowed'
import { Chip, Filters, IconButton } from '../../ui'
import { navigate, openMenu } from '../../ui/navigation'
import { PlanList } from './PlanList'
import { usePlanesDePagoLogic } from './usePlanesDePagoLogic'

/** Who still owes something for what he bought on credit or as a layaway. */
export const PlanesDePagoScreen = () => (
  <Allowed anyOf={['ventas_ver']} title="Planes de Pago" text="No tienes permisos para ver ventas." inStore>
    <OpenPlans />
  </Allowed>
)

function OpenPlans() {
  const logic = usePlanesDePagoLogic({ isOpen: true })
  const openArchive = () => navigate('PlanesArchivados')
  return (
    <PlanList
      title="Planes de Pago"
      onMenu={openMenu}
      right={
        <IconButton icon="archive-outline" label="Planes Archivados" color="primary" onPress={openArchive} />
      }
      filters={
        <Filters>
          <Chip icon="archive-outline" label="Archivados" onPress={openArchive} />
        </Filters>
      }
      heading="Cuentas a Crédito / Apartado"
      none="No hay cuentas pendientes."
      logic={logic}
    />
  )
}
