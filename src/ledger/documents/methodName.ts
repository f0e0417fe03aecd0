import { lookUp } from '../../lib/lookUp'

const NAMES: Record<string, string> = {
  contado: 'Efectivo',
  credito: 'Crédito',
  externo: 'Pago externo',
}

/** "efectivo" is stored, "Efectivo" is read. */
export const methodName = (metodoPago: string) =>
  lookUp(NAMES, metodoPago.toLowerCase()) ??
  metodoPago.charAt(0).toUpperCase() + metodoPago.slice(1).replaceAll('_', ' ')
