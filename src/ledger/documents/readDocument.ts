import { and, asc, eq, sql } from 'drizzle-orm'
import type { Reader } from '../../database'
import { alive } from '../../database/query/conditions'
import {
  type Movimiento,
  type MovimientoDescuento,
  type MovimientoProducto,
  movimientoDescuentos,
  movimientoProductos,
  movimientos,
} from '../../database/tables'

/** A line with the variants that were chosen for a kit, as `DocumentLine` takes them. */
export type LoadedLine = MovimientoProducto & { selectedVariants: Record<string, string> }

/** A document with all that belongs to it. */
export interface StoredDocument {
  movimiento: Movimiento
  /** In the order in which they were entered. */
  lines: MovimientoProducto[]
  discounts: MovimientoDescuento[]
}

/** A stored document as an editor begins with it: without the components of kits. */
export interface LoadedDocument extends StoredDocument {
  lines: LoadedLine[]
}

export const readLines = (reader: Reader, movimientoId: string) =>
  reader
    .select()
    .from(movimientoProductos)
    .where(and(eq(movimientoProductos.movimientoId, movimientoId), alive(movimientoProductos)))
    .orderBy(asc(movimientoProductos.createdAt), asc(movimientoProductos.id))

export async function readStored(reader: Reader, id: string): Promise<StoredDocument | undefined> {
  const movimiento = await reader.select().from(movimientos).where(eq(movimientos.id, id)).get()
  if (!movimiento || movimiento.isDeleted) return undefined
  const discounts = reader
    .select()
    .from(movimientoDescuentos)
    .where(and(eq(movimientoDescuentos.movimientoId, id), alive(movimientoDescuentos)))
    .orderBy(asc(movimientoDescuentos.createdAt), asc(movimientoDescuentos.id))
  return { movimiento, lines: await readLines(reader, id), discounts: await discounts }
}

/** The lines of a document without the components of its kits: their `parentId` is another line of the same document. */
export function withoutComponents<Line extends MovimientoProducto>(lines: readonly Line[]): Line[] {
  const ids = new Set(lines.map(({ id }) => id))
  return lines.filter(({ parentId }) => !parentId || !ids.has(parentId))
}

/** A document as its editor opens it, or `undefined` when it was deleted. */
export async function readDocument(reader: Reader, id: string): Promise<LoadedDocument | undefined> {
  const document = await readStored(reader, id)
  if (!document) return undefined
  const chosen = await reader.values<[kitLine: string, component: string, variant: string]>(sql`
    select part.parent_id, item.producto_id, part.producto_id
    from movimiento_productos part
    join movimiento_productos kit on kit.id = part.parent_id and kit.movimiento_id = part.movimiento_id
    join productos variant on variant.id = part.producto_id
    join kit_items item on item.kit_id = kit.producto_id and item.producto_id = variant.parent_id
    where part.movimiento_id = ${id} and part.is_deleted = 0 and item.is_deleted = 0`)
  const variantsOf = (line: string) =>
    Object.fromEntries(
      chosen.filter(([kitLine]) => kitLine === line).map(([, component, variant]) => [component, variant]),
    )
  const lines = withoutComponents(document.lines)
  return { ...document, lines: lines.map((line) => ({ ...line, selectedVariants: variantsOf(line.id) })) }
}
