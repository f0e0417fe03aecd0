import { eq, type SQL, sql } from 'drizzle-orm'
import type { Reader, Tx } from '../../database'
import { selectIds } from '../../database/query/selectIds'
import { countedAt, movedAt, stockOfLines } from '../../database/stock/stockRule'
import { DocumentType, movimientoProductos, TransferSide, UNLIMITED_STOCK } from '../../database/tables'
import { groupBy } from '../../lib/groupBy'
import { sumQuantities } from '../../lib/quantities'
import type { DocumentLine } from './documentLines'
import type { StoredDocument } from './readDocument'

// A shirt comes in S and M, five pieces of each. Ana takes the sizes away: the shirt has a stock of its own again, and
// a stock check gives it the ten pieces. Then Hugo brings back an S that he bought before. On the shelf are eleven
// shirts, but his sale names a size that nobody counts any more. So the lines of a document name the product as soon as
// somebody changes it; until then they keep their size.

/**
 * SQL for whether `v` is a size that was taken away from `p`, which has none any more and so has its own stock. `p` may
 * have been a size itself since, and taken away in the same way.
 */
export const isLostSize = sql`v.is_deleted = 1 and (p.is_deleted = 0 or p.unido_en > ifnull(v.unido_en, 0))
  and not exists (select 1 from productos s where s.parent_id = p.id and s.is_deleted = 0)`

/**
 * SQL for whether the stock check `m` with its line `l` has given a product the pieces of its size `v`. Where somebody
 * typed another number, that one stands.
 */
export const hasTakenOver = sql`l.producto_id = v.parent_id and l.movido_en = v.unido_en and l.is_deleted = 0
  and m.tipo_movimiento = ${DocumentType.comprobacion} and m.unidades_totales = 0 and m.is_deleted = 0`

/**
 * SQL for whether the pieces of a `line` are among those that the product has taken over from its size `v`: they moved
 * before that, and the size wasn't counted in the same store since.
 */
const isAmongTakenOver = sql`line.moment <= v.unido_en
  and exists (select 1 from movimiento_productos l cross join movimientos m on m.id = l.movimiento_id
    where ${hasTakenOver} and m.tienda_id = line.tienda_id)
  and not exists (select 1 from movimiento_productos l cross join movimientos m on m.id = l.movimiento_id
    where l.producto_id = v.id and l.is_deleted = 0 and m.tipo_movimiento = ${DocumentType.comprobacion}
      and m.is_deleted = 0 and m.tienda_id = line.tienda_id and ${countedAt} >= line.moment)`

/** New lines with the product in place of its sizes that were taken away. They keep the name of the size. */
export async function withoutLostSizes(
  reader: Reader,
  lines: readonly DocumentLine[],
): Promise<readonly DocumentLine[]> {
  const lost = await reader.values<[id: string, productoId: string, nombre: string]>(sql`
    select v.id, p.id, v.nombre from productos v cross join productos p on p.id = v.parent_id
    where v.id in (${productsOf(lines)}) and ${isLostSize}`)
  if (!lost.length) return lines
  const productOf = new Map(lost.map(([id, productoId, nombre]) => [id, { productoId, nombre }]))
  const moved = lines.map((line) => {
    const product = productOf.get(line.productoId ?? '')
    if (!product) return line
    // On a return this column says what happens to the goods.
    const nombreManual = line.nombreManual || product.nombre
    return { ...line, productoId: product.productoId, nombreManual }
  })
  return withoutLostSizes(reader, moved)
}

/**
 * The changes by which lines of a stored document name the product in place of its removed sizes; of a transfer the
 * lines in both stores. `size` is one size; without it all are replaced. Pieces that the stock check of the product
 * holds already move just after it from now on: `recountTakenOver` takes them out of the check, and the stock stays as
 * it is.
 */
async function readMoved(reader: Reader, documentId: string, size?: string) {
  const rows = await reader.values<
    [id: string, sizeId: string, productoId: string, nombreManual: string, movidoEn: number | null]
  >(sql`
    with line as materialized (
      select l.id, l.producto_id, l.nombre_manual, l.movido_en, m.tienda_id, ${movedAt} as moment
      from movimientos m cross join movimiento_productos l on l.movimiento_id = m.id
      where m.tipo_movimiento <> ${DocumentType.comprobacion} and m.id in (select ${documentId} union
        select id from movimientos where proveedor_id = ${documentId} and metodo_pago = ${TransferSide.entrada}))
    select line.id, v.id, p.id, ifnull(nullif(line.nombre_manual, ''), v.nombre),
      iif(${isAmongTakenOver}, v.unido_en + 1, line.movido_en)
    from line cross join productos v on v.id = line.producto_id cross join productos p on p.id = v.parent_id
    where ${isLostSize} and ${size === undefined ? sql`true` : sql`v.id = ${size}`}`)
  return rows.map(([id, sizeId, productoId, nombreManual, movidoEn]) => ({
    id,
    sizeId,
    changes: { productoId, nombreManual, movidoEn },
  }))
}

/** A stored document as `moveToProducts` would leave it. */
export async function withProducts(reader: Reader, document: StoredDocument): Promise<StoredDocument> {
  const moved = new Map(
    (await readMoved(reader, document.movimiento.id)).map(({ id, changes }) => [id, changes]),
  )
  return { ...document, lines: document.lines.map((line) => ({ ...line, ...moved.get(line.id) })) }
}

/**
 * Puts the product into a stored document in place of its removed sizes, before the document is changed. Then the
 * change moves the stock of the product. `size` is one size; without it all are replaced.
 */
export async function moveToProducts(tx: Tx, documentId: string, size?: string): Promise<void> {
  const moved = await readMoved(tx, documentId, size)
  if (!moved.length) return
  for (const { id, changes } of moved) {
    await tx.update(movimientoProductos).set(changes).where(eq(movimientoProductos.id, id))
  }
  await recountTakenOver(tx, selectIds(moved.map(({ sizeId }) => sizeId)))
  // The product may have been a size itself, and taken away in the same way.
  await moveToProducts(tx, documentId, size && moved[0]!.changes.productoId)
}

/** SQL that selects the ids of what these lines name: products and sizes. */
export const productsOf = (lines: readonly DocumentLine[]) =>
  selectIds(lines.flatMap(({ productoId }) => productoId || []))

/**
 * Corrects the stock checks by which products have taken over the pieces of these sizes: to what the sizes had left by
 * all that is known now. `sizes` is a select of their ids. A stock that somebody typed for a product stays.
 */
export async function recountTakenOver(tx: Tx, sizes: SQL) {
  const counts = await tx.values<
    [lineId: string, tiendaId: string, cantidad: number, sizeId: string, productoId: string]
  >(sql`
    select distinct l.id, m.tienda_id, l.cantidad, same.id, p.id from productos v
    cross join productos p on p.id = v.parent_id
    cross join productos same on same.parent_id = p.id and same.unido_en = v.unido_en
    cross join movimiento_productos l cross join movimientos m on m.id = l.movimiento_id
    where v.id in (${sizes}) and ${isLostSize} and ${hasTakenOver}`)
  const changed: string[] = []
  for (const [lineId, sizes] of groupBy(counts, ([lineId]) => lineId)) {
    const [, tiendaId, counted, , productoId] = sizes[0]!
    const ids = sizes.map(([, , , sizeId]) => sizeId)
    const stocks = await tx.values<[string, string, stock: number]>(stockOfLines(ids, { tiendaId }))
    const left = stocks.map(([, , stock]) => (stock < UNLIMITED_STOCK ? stock : 0))
    const cantidad = sumQuantities(left)
    if (cantidad === counted) continue
    await tx.update(movimientoProductos).set({ cantidad }).where(eq(movimientoProductos.id, lineId))
    changed.push(productoId)
  }
  if (changed.length) await recountTakenOver(tx, selectIds(changed))
}
