import { and, desc, eq, inArray, isNull, or, sql } from 'drizzle-orm'
import type { Reader } from '../../database'
import { alive } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import { subSelect } from '../../database/query/subSelect'
import { DocumentType, type KitItem, kitItems, movimientoProductos } from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { deriveId, newId } from '../../lib/ids'
import { roundQuantity } from '../../lib/quantities'
import type { DocumentLine } from './documentLines'
import { returnedComponents } from './returnedGoods'

/**
 * The given lines of a document and, for each kit, those of its components. A stock check has none of these: it counts the
 * kits themselves.
 */
export async function withComponents(
  reader: Reader,
  tipoMovimiento: DocumentType,
  lines: readonly DocumentLine[],
): Promise<DocumentLine[]> {
  if (tipoMovimiento === DocumentType.comprobacion) return [...lines]
  const known = lines.map((line) => ({ ...line, id: line.id ?? newId() }))
  // A returned kit brings the components that it was sold with (`returnedComponents`), not those that it holds today.
  const handedOut = known.filter(({ parentId }) => !parentId)
  return [
    ...known,
    ...(await componentLines(reader, handedOut)),
    ...(tipoMovimiento === DocumentType.devolucion ? await returnedComponents(reader, known) : []),
  ]
}

/**
 * The lines by which the components of kits leave the stock or enter it: a kit itself has none. Their ids derive from
 * the kit's line, so that two phones that both write them write the same ones.
 */
async function componentLines(
  reader: Reader,
  lines: readonly (DocumentLine & { id: string })[],
): Promise<DocumentLine[]> {
  const kits = await readKits(reader, lines)
  return lines.flatMap(({ id, productoId, nombreManual, cantidad, selectedVariants }) =>
    (kits.get(productoId ?? '') ?? []).map((item) => ({
      id: deriveId(id, item.productoId),
      parentId: id,
      productoId: selectedVariants?.[item.productoId] || item.firstVariant || item.productoId,
      nombreManual,
      cantidad: roundQuantity(item.cantidad * cantidad),
      precioUnitario: 0,
    })),
  )
}

/**
 * Whether the seller chooses a variant of a component. Not by its `varianteLibre`: the product may have got its variants
 * after it became a part of the kit, or have none any more.
 */
export const isChosenBySeller = sql`exists (
  select 1 from productos v where v.parent_id = ${kitItems.productoId} and v.is_deleted = 0)`

interface Component extends Pick<KitItem, 'kitId' | 'productoId' | 'cantidad'> {
  /** The oldest variant of its product, which was the product itself when a kit without a choice entered the cart. */
  firstVariant: string | null
}

const firstVariant = subSelect<string | null>`select v.id from productos v
  where v.parent_id = ${kitItems.productoId} and v.is_deleted = 0 order by v.created_at, v.id limit 1`

async function readKits(reader: Reader, lines: readonly DocumentLine[]): Promise<Map<string, Component[]>> {
  const ids = lines.flatMap(({ productoId }) => productoId ?? [])
  const { kitId, productoId, cantidad } = kitItems
  const items = await reader
    .select({ kitId, productoId, cantidad, firstVariant })
    .from(kitItems)
    .where(and(inArray(kitId, sql`(${selectIds(ids)})`), alive(kitItems)))
    .orderBy(desc(kitItems.id))
  // Two devices that edited a kit may have left a component twice: the smallest id stands, as everywhere.
  const once = new Map(items.map((item) => [`${item.kitId} ${item.productoId}`, item]))
  return groupBy(once.values(), (item) => item.kitId)
}

/** Whether a line is no component of a kit, for queries. In a return it is none of those that came back either. */
export const hasNoParent = or(isNull(movimientoProductos.parentId), eq(movimientoProductos.parentId, ''))

/** The components of a kit's line, for queries: "Funda Negra, 2 × Mica". They tell two lines of the same kit apart. */
export const componentsOfLine = subSelect<string | null>`select group_concat(nombre, ', ') from (
  select iif(part.cantidad = ${movimientoProductos.cantidad}, '',
    printf('%g × ', part.cantidad / ${movimientoProductos.cantidad})) || p.nombre as nombre
  from movimiento_productos part join productos p on p.id = part.producto_id
  where part.parent_id = ${movimientoProductos.id} and part.movimiento_id = ${movimientoProductos.movimientoId}
    and part.is_deleted = 0 order by part.created_at, part.id)`
