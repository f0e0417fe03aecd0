import { navigate } from '../../ui/navigation'
import { linkOf } from './notificationLink'

/** A function that opens the cash cut or repair order of a notice; undefined for notices about something else. */
export function openRecordOf(notice: unknown): (() => void) | undefined {
  const { screen, corteId, ordenId } = linkOf(notice)
  if (screen === 'DetalleCorte' && corteId) return () => navigate('DetalleCorte', { corteId })
  if (screen === 'DetalleOrdenTaller' && ordenId) return () => navigate('DetalleOrdenTaller', { ordenId })
  return undefined
}
