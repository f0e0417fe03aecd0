import { and, eq } from 'drizzle-orm'
import { write } from '../../database'
import { alive } from '../../database/conditions'
import { productos, servicios } from '../../database/tables'
import { requirePermission } from '../../session/business/permissions'
import { cloudNow } from '../../session/sync/cloudTime'
import { removeProducts } from '../saving/removeProducts'
import type { LoadedItem } from './loadItem'

/** Deletes a product with its variants, or a service. Documents, shelves and kits keep naming it. */
export async function deleteProduct({
  item,
  isService,
}: Pick<LoadedItem, 'item' | 'isService'>): Promise<void> {
  await requirePermission('productos_eliminar')
  await write('deleteProduct', async (tx) => {
    if (isService) {
      await tx
        .update(servicios)
        .set({ isDeleted: true, lastModifiedAt: cloudNow() })
        .where(eq(servicios.id, item.id))
      return
    }
    const variants = await tx
      .select({ id: productos.id })
      .from(productos)
      .where(and(eq(productos.parentId, item.id), alive(productos)))
    await removeProducts(tx, [item.id, ...variants.map(({ id }) => id)])
  })
}
