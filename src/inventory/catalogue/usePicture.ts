import { and, eq } from 'drizzle-orm'
import { db, useLive } from '../../database'
import { alive } from '../../database/query/conditions'
import { type Producto, productos, type Servicio } from '../../database/tables'

const pictureOf = (item: Pick<Producto, 'imagenUrl' | 'imagenLocalUri'> | null | undefined) =>
  item?.imagenUrl || item?.imagenLocalUri

/** The photo of an item. A variant that has none is shown with that of its product. */
export function usePicture(item: Producto | Servicio | null | undefined): string | null | undefined {
  const own = pictureOf(item)
  const parentId = !own && item && 'parentId' in item ? item.parentId : null
  const { imagenUrl, imagenLocalUri } = productos
  const { data } = useLive(
    parentId
      ? db
          .select({ imagenUrl, imagenLocalUri })
          .from(productos)
          .where(and(eq(productos.id, parentId), alive(productos)))
      : undefined,
  )
  return own || pictureOf(data?.[0])
}
