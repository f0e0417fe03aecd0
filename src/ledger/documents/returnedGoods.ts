import { type SQL, sql } from 'drizzle-orm'
import type { Reader } from '../../database'
import { listed } from '../../database/stockRule'
import { DocumentType, ReturnLineKind } from '../../database/tables'
import { deriveId } from '../../lib/ids'
import { roundQuantity } from '../../lib/quantities'
import type { DocumentLine } from './documentLines'

/** How much of a sale line has come back, for queries that know its id. */
const returnedQuantity = (lineId: SQL): SQL<number> => sql`ifnull((
  select sum(back.cantidad) from movimiento_productos back join movimientos d on d.id = back.movimiento_id
  where back.parent_id = ${lineId} and d.tipo_movimiento = ${DocumentType.devolucion} and d.is_deleted = 0), 0)`

/**
 * A kit that comes back brings the components that it was sold with, each with the fate of the kit. What has come back
 * by itself before doesn't come twice.
 */
export async function returnedComponents(
  reader: Reader,
  lines: readonly (DocumentLine & { id: string })[],
): Promise<DocumentLine[]> {
  const returned = lines.filter((line) => line.parentId && line.nombreManual !== ReturnLineKind.cambio)
  if (!returned.length) return []
  const components = await reader.values<
    [kitLine: string, id: string, productoId: string | null, perKit: number, left: number]
  >(sql`select kit.id, part.id, part.producto_id, part.cantidad / kit.cantidad,
      part.cantidad - ${returnedQuantity(sql`part.id`)}
    from movimiento_productos kit join movimiento_productos part
      on part.parent_id = kit.id and part.movimiento_id = kit.movimiento_id
    where kit.id in (${listed(returned.map(({ parentId }) => parentId!))})`)
  return returned.flatMap(({ id, parentId, nombreManual, cantidad }) =>
    components
      .filter(([kitLine, , , , left]) => kitLine === parentId && left > 0)
      .map(([, soldId, productoId, perKit, left]) => ({
        id: deriveId(id, soldId),
        parentId: soldId,
        productoId,
        nombreManual,
        cantidad: roundQuantity(Math.min(perKit * cantidad, left)),
        precioUnitario: 0,
      })),
  )
}
