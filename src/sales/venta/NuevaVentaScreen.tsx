import { DocumentScreen } from '../../cart/DocumentScreen'
import { Failed, Screen } from '../../ui'
import { goBack, navigate, type ScreenProps } from '../../ui/navigation'
import { VENTA } from './sale'
import { readStoredSale } from './storedSale'
import { Venta } from './Venta'

/** Sells, or edits the sale with the id in the parameters. */
export const NuevaVentaScreen = ({ route }: ScreenProps<'NuevaVenta'>) => (
  <DocumentScreen kind={VENTA} movimientoId={route.params?.movimientoId} read={readStoredSale}>
    {(stored, onNew) =>
      stored?.ordenId ? <OfRepair ordenId={stored.ordenId} /> : <Venta stored={stored} onNew={onNew} />
    }
  </DocumentScreen>
)

const OfRepair = ({ ordenId }: { ordenId: string }) => (
  <Screen title={VENTA.editTitle} onBack={goBack} scroll={false}>
    <Failed
      icon="tools"
      title="Servicio del taller"
      text="El precio, los pagos y las refacciones de esta venta se cambian en su orden de servicio."
      action={{ label: 'Abrir orden', onPress: () => navigate('DetalleOrdenTaller', { ordenId }) }}
    />
  </Screen>
)
