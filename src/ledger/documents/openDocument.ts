import type { Movimiento } from '../../database/tables'
import { navigate } from '../../ui/navigation'

/** Opens a document where people look after it: the sale of a repair is a part of its order. */
export const openDocument = ({ id, ordenServicioId }: Pick<Movimiento, 'id' | 'ordenServicioId'>) =>
  ordenServicioId
    ? navigate('DetalleOrdenTaller', { ordenId: ordenServicioId })
    : navigate('DetallesDeMovimiento', { movimientoId: id })
