import { eq } from 'drizzle-orm'
import { db } from '../../database'
import { productos } from '../../database/tables'
import { useActiveStore } from '../../session/business/useActiveStore'
import { attempt } from '../../ui'

/** Leaves a new product for the purchase that it was made for, as the scanner does: it may have variants to ask for. */
export const createdProduct = (productoId: string) =>
  attempt('No se pudo agregar el producto nuevo. Búscalo por su nombre.', async () => {
    const producto = await db.select().from(productos).where(eq(productos.id, productoId)).get()
    if (producto) useActiveStore.getState().setProductForModal(producto)
  })
