import { cloudNow } from '../../database/cloud/cloudTime'
import { fechaVencimientoGarantia, isGarantiaVigente, type OrdenServicio } from '../../database/tables'
import { DAY } from '../../lib/dates'
import { counted } from '../../lib/text'
import { useCloudNow } from '../../session/useCloudNow'
import { Badge } from '../../ui'

interface GarantiaBadgeProps extends Pick<OrdenServicio, 'estado' | 'fechaEntrega' | 'diasGarantia'> {
  /** In a few letters, for a card in a list. */
  compact?: boolean
}

/** The warranty of a delivered repair. */
export function GarantiaBadge({ compact = false, ...orden }: GarantiaBadgeProps) {
  useCloudNow()
  // Not the moment that `useCloudNow` gives: it lies up to a minute back, and 30 days would read as 31.
  const now = cloudNow()
  if (orden.estado !== 'entregado') return null
  const end = fechaVencimientoGarantia(orden)
  if (end === undefined) return <Badge icon="shield-off-outline" label="Sin garantía" />
  if (!isGarantiaVigente(orden, now)) return <Badge icon="shield-alert-outline" label="Garantía vencida" />
  return (
    <Badge icon="shield-check" color="success" label={describeRest(Math.ceil((end - now) / DAY), compact)} />
  )
}

function describeRest(dias: number, compact: boolean): string {
  if (compact) return `${dias}d garantía`
  return dias ? `Garantía vigente (${counted(dias, 'día', 'días')})` : 'Garantía vence hoy'
}
