import type { OrdenServicio } from '../../database/tables'
import { lookUp } from '../../lib/lookUp'
import type { ColorName } from '../../ui'

interface RepairState {
  label: string
  color: ColorName
}

const states: Partial<Record<string, RepairState>> = {
  pendiente: { label: 'Pendiente', color: 'orangeWarning' },
  en_reparacion: { label: 'En Reparación', color: 'blueVibrant' },
  listo: { label: 'Listo para Entrega', color: 'purpleVibrant' },
  entregado: { label: 'Entregado', color: 'success' },
  cancelado: { label: 'Cancelado', color: 'danger' },
}

/** How far a repair has come, for a `Badge`. */
export const repairState = ({ estado }: Pick<OrdenServicio, 'estado'>): RepairState =>
  lookUp(states, estado) ?? { label: estado, color: 'textSecondary' }
