import { DocumentScreen } from '../../cart/DocumentScreen'
import { useLive } from '../../database'
import { UnreadPage } from '../../ui'
import type { ScreenProps } from '../../ui/navigation'
import { IncomingTransfer } from './IncomingTransfer'
import { TransferenciaEditor } from './TransferenciaEditor'
import { queryIsIncoming, readStoredTransferencia, TRANSFERENCIA } from './transferencia'

/** Sends goods to another store, edits what was sent, or shows what arrived. */
export function TransferenciasScreen({ route }: ScreenProps<'Transferencias'>) {
  const movimientoId = route.params?.movimientoId
  const { data, error, retry } = useLive(movimientoId ? queryIsIncoming(movimientoId) : undefined)
  if (movimientoId && !data) {
    return (
      <UnreadPage title="Transferencia" error={error} onRetry={retry} loading="Cargando transferencia..." />
    )
  }
  if (movimientoId && data?.length) return <IncomingTransfer movimientoId={movimientoId} />
  return (
    <DocumentScreen kind={TRANSFERENCIA} movimientoId={movimientoId} read={readStoredTransferencia}>
      {(stored, onNew) => <TransferenciaEditor stored={stored} onNew={onNew} />}
    </DocumentScreen>
  )
}
