import { and, eq } from 'drizzle-orm'
import { type Tx, write } from '../../database'
import { alive } from '../../database/query/conditions'
import { newRecord } from '../../database/records/newRecord'
import { getStock } from '../../database/stock/stock'
import {
  AttributeKey,
  type Producto,
  productos,
  variantName,
  variantOptions,
  variantSummary,
} from '../../database/tables'
import { sharedColumns } from '../../inventory/sharedColumns'
import { splitProduct } from '../../inventory/splitProduct'
import { withTypedCost } from '../../ledger/documents/averageCost'
import { roundMoney } from '../../lib/money'
import { Problem } from '../../lib/problems'
import { requirePermission } from '../../session/business/permissions'
import { openBusiness } from '../../session/business/workplace'
import { takenOver } from '../editor/itemForm'
import type { LoadedItem } from '../editor/loadItem'
import { saveAttributes } from '../saving/saveAttributes'
import { saveCounts } from '../saving/saveCounts'
import { saveOptions } from '../saving/saveOptions'
import { readAttributes } from '../variants/readAttributes'
import { variantId } from '../variants/variantId'
import type { Attributes } from '../variants/variantValues'
import { isFirst, piecesForNew, proposedPrice, type VariantForm, valuesOf } from './variantForm'

/**
 * Adds a variant to a product, and gives it. A product that had none becomes the first variant of a new parent: so it
 * keeps its code, its stock and its history.
 */
export async function createVariant(parent: LoadedItem, form: VariantForm): Promise<Producto> {
  await requirePermission('productos_crear')
  if (isFirst(parent)) await requirePermission('productos_editar')
  const values = valuesOf(parent, form)
  const precio = form.precio ?? proposedPrice(parent, form)
  return write('createVariant', async (tx) => {
    const stored = await readUnchanged(tx, parent)
    const stock = isFirst(parent) ? await splitStock(tx, parent, stored, form) : form.stock
    const group = isFirst(parent) ? await makeGroup(tx, stored, form, values) : stored
    const variant = await insertVariant(tx, group, stored, { ...form, precio }, values)
    const attributes = { ...values, ...takenOver(parent.form, values).settings }
    await saveAttributes(
      tx,
      Object.entries(attributes).map(([attributeKey, value]) => ({
        productId: variant.id,
        attributeKey,
        value,
      })),
    )
    await saveOptions(tx, group.id, await readOptions(tx, parent, form, values))
    if (stock && !parent.form.isStockIlimitado) {
      await saveCounts(tx, `Inventario inicial variante: ${variant.attributesSummary}`, [
        {
          productoId: variant.id,
          tiendaId: parent.tiendaId,
          cantidad: stock,
          before: 0,
          precioUnitario: variant.precioCompraPromedio ?? 0,
        },
      ])
    }
    return variant
  })
}

/** The product as it is now. What others have made of it meanwhile may need other answers. */
async function readUnchanged(tx: Tx, parent: LoadedItem): Promise<Producto> {
  const { id } = parent.item
  const stored = await tx
    .select()
    .from(productos)
    .where(and(eq(productos.id, id), alive(productos)))
    .get()
  const variants = await tx.$count(productos, and(eq(productos.parentId, id), alive(productos)))
  if (!stored || stored.parentId || !variants !== isFirst(parent)) {
    throw new Problem('Este producto se cambió en otro dispositivo. Elígelo de nuevo.')
  }
  return stored
}

/** The options of the group. Those of a stored one may have changed since the sheet opened. */
async function readOptions(tx: Tx, parent: LoadedItem, { existing }: VariantForm, values: Attributes) {
  if (isFirst(parent)) {
    return Object.entries(values).map(([name, value]) => ({ name, values: [existing.trim(), value] }))
  }
  const { id } = parent.item
  return variantOptions((await readAttributes(tx, [id])).get(id)?.[AttributeKey.variantOptions])
}

/** Counts what stays with the product, if that was typed, and gives what the new variant has. */
async function splitStock(tx: Tx, parent: LoadedItem, stored: Producto, form: VariantForm) {
  const { tiendaId } = parent
  const { kept, isSplit, existing, precioCompra } = form
  if (parent.form.isStockIlimitado) return 0
  // Some may have been sold since the sheet opened.
  const before = await getStock(stored.id, tiendaId, tx)
  if (kept !== undefined && kept !== parent.form.stock && kept !== before) {
    const precioUnitario = stored.precioCompraPromedio || precioCompra || 0
    const count = { productoId: stored.id, tiendaId, cantidad: kept, before, precioUnitario }
    await saveCounts(tx, `Ajuste por división en variantes: ${existing.trim()}`, [count])
  }
  return isSplit ? piecesForNew(before, kept) : form.stock
}

/** Makes a product the first variant of a new one, which has the typed price and cost where the product has none. */
function makeGroup(
  tx: Tx,
  stored: Producto,
  { existing, precio, precioCompra }: VariantForm,
  values: Attributes,
): Promise<Producto> {
  const ofExisting = Object.fromEntries(Object.keys(values).map((name) => [name, existing.trim()]))
  return splitProduct(tx, openBusiness(), stored, ofExisting, {
    precioPublico: stored.precioPublico || roundMoney(precio ?? 0),
    ...withTypedCost({ precioCompraPromedio: stored.precioCompraPromedio || precioCompra || null }),
  })
}

async function insertVariant(
  tx: Tx,
  group: Producto,
  stored: Producto,
  { codigoBarras, precio, precioCompra }: VariantForm,
  values: Attributes,
): Promise<Producto> {
  const attributesSummary = variantSummary(values)
  const id = await variantId(tx, group.id, attributesSummary)
  await tx.insertOnce(productos, {
    ...newRecord(openBusiness()),
    id,
    ...sharedColumns(stored),
    imagenUrl: stored.imagenUrl,
    imagenLocalUri: stored.imagenLocalUri,
    parentId: group.id,
    nombre: variantName(group.nombre, attributesSummary),
    attributesSummary,
    codigoBarras: codigoBarras.trim() || null,
    precioPublico: roundMoney(precio ?? 0),
    ...withTypedCost({ precioCompraPromedio: precioCompra || null }),
    precioMayorista: group === stored ? null : stored.precioMayorista,
  })
  return (await tx.select().from(productos).where(eq(productos.id, id)).get())!
}
