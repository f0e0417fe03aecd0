import { DocumentScreen } from '../../cart/DocumentScreen'
import { VENTA } from './sale'
import { readStoredSale } from './storedSale'
import { Venta } from './Venta'

/** The counter of a wide window, a page of its menu: it is there for one customer after the other. */
export const VentaPOSScreen = () => (
  <DocumentScreen kind={VENTA} movimientoId={undefined} read={readStoredSale}>
    {(_, onNew) => <Venta isMain onNew={onNew} />}
  </DocumentScreen>
)
