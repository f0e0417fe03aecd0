import type { OrdenSheetProps } from '../hojas/AbonoSheet'
import { getDefaultFechaPrometida } from '../prioridad'
import { FechaPrometidaSheet } from './FechaPrometidaSheet'
import { updateFechaPrometida } from './ordenService'

/** Promises the customer another day or hour, or none. */
export const RescheduleFechaPrometidaModal = ({ orden, onClose }: OrdenSheetProps) => (
  <FechaPrometidaSheet
    icon="calendar-clock"
    title="Fecha y Hora de Entrega"
    subtitle="Ajusta el plazo comprometido con el cliente para el cálculo de prioridades y recordatorios."
    action="Guardar Fecha"
    fecha={orden.fechaPrometida ?? getDefaultFechaPrometida()}
    save={(fechaPrometida) => updateFechaPrometida(orden.id, fechaPrometida)}
    failure="No se pudo actualizar la fecha estimada de entrega."
    onClose={onClose}
  />
)
