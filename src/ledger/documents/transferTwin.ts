import { type Movimiento, type MovimientoProducto, TransferSide } from '../../database/tables'
import { deriveId } from '../../lib/ids'

const INCOMING = 'entrada'

/** A transfer is two documents: what leaves one store arrives in the other. This is how the first one names the second. */
export const outgoing = (id: string) => ({
  metodoPago: TransferSide.salida,
  estadoCompra: 'pendiente',
  proveedorId: deriveId(id, INCOMING),
})

/** The document of the other store, equal in all else. */
export const incoming = (salida: Movimiento): Movimiento => ({
  ...salida,
  id: salida.proveedorId!,
  tiendaId: salida.clienteId!,
  clienteId: salida.tiendaId,
  proveedorId: salida.id,
  metodoPago: TransferSide.entrada,
})

export const incomingLine = (line: MovimientoProducto, movimientoId: string): MovimientoProducto => ({
  ...line,
  id: deriveId(line.id, INCOMING),
  movimientoId,
  parentId: line.parentId && deriveId(line.parentId, INCOMING),
})
