import { DocumentScreen } from '../../cart/DocumentScreen'
import type { ScreenProps } from '../../ui/navigation'
import { CompraEditor } from './CompraEditor'
import { COMPRA, readStoredCompra } from './compra'

/** Buys, or edits the purchase with the id in the parameters. */
export const ComprasScreen = ({ route }: ScreenProps<'Compras'>) => (
  <DocumentScreen kind={COMPRA} movimientoId={route.params?.movimientoId} read={readStoredCompra}>
    {(stored, onNew) => <CompraEditor stored={stored} onNew={onNew} />}
  </DocumentScreen>
)
