import type { OrdenServicio } from '../database/tables'

/** How a device can be locked. */
export const BLOQUEOS: { value: NonNullable<OrdenServicio['tipoBloqueo']>; label: string }[] = [
  { value: 'ninguno', label: 'Ninguno' },
  { value: 'pin', label: 'PIN' },
  { value: 'password', label: 'Contraseña' },
  { value: 'patron', label: 'Patrón' },
]
