import { DocumentScreen } from '../../cart/DocumentScreen'
import type { ScreenProps } from '../../ui/navigation'
import { ComprobacionEditor } from './ComprobacionEditor'
import { COMPROBACION, readStoredComprobacion } from './comprobacion'

/** Counts the store, or edits the stock check with the id in the parameters. */
export const ComprobacionesScreen = ({ route }: ScreenProps<'Comprobaciones'>) => (
  <DocumentScreen kind={COMPROBACION} movimientoId={route.params?.movimientoId} read={readStoredComprobacion}>
    {(stored, onNew) => <ComprobacionEditor stored={stored} onNew={onNew} />}
  </DocumentScreen>
)
