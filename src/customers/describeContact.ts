import type { Cliente, Proveedor } from '../database/tables'

/** How to reach somebody, in the line below his name. */
export const describeContact = ({ telefono, direccion }: Cliente | Proveedor) =>
  [telefono, direccion].filter(Boolean).join(' • ') || 'Sin detalles'
