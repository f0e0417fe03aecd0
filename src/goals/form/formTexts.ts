import { useIsWide } from '../../ui'

const phone = {
  subtitle: undefined,
  nombre: 'Ej. Meta mensual Sucursal Centro',
  tienda: 'Seleccionar Sucursal',
  usuario: 'Seleccionar Vendedor',
  filters:
    'Selecciona qué artículos participan en el conteo. Si no seleccionas ninguno, participarán todas las ventas.',
  milestones: 'Hitos de Notificación Habilitados',
  milestonesHint: 'Te avisaremos en cuanto el progreso alcance estos porcentajes:',
  highest: '120%+',
  recurring:
    'Al finalizar el período, guarda el resultado en el historial y reinicia automáticamente la meta para el siguiente ciclo.',
}

const wide: Record<keyof typeof phone, string> = {
  subtitle: 'Establece objetivos de facturación y activa alertas inteligentes',
  nombre: 'Ej. Meta mensual de ventas Sucursal Centro Histórico',
  tienda: 'Sucursal Objetivo',
  usuario: 'Vendedor Asignado',
  filters:
    'Selecciona qué artículos participan en el conteo de esta meta. Si no seleccionas ninguno, se sumarán todas las ventas.',
  milestones: 'Hitos de Notificación Automática',
  milestonesHint: 'Te avisaremos en cuanto el progreso neto de ventas alcance o supere estos porcentajes:',
  highest: '120%+ (Récord)',
  recurring:
    'Al terminar el período, almacena la captura en el historial y reinicia la meta para el siguiente ciclo.',
}

/** Wide windows have room for more words. */
export const useFormTexts = () => (useIsWide() ? wide : phone)
