import AsyncStorage from '@react-native-async-storage/async-storage'
import { and, eq, gt, isNull, notExists, or, sql } from 'drizzle-orm'
import { alias, type SQLiteColumn } from 'drizzle-orm/sqlite-core'
import { write } from '../'
import { alive } from '../query/conditions'
import { productos, productoUbicaciones } from '../tables'

// Repairs of records that older versions of the app have written. They run in the background at the start:
// what fails is logged and tried again next time.

const isEmpty = (column: SQLiteColumn) => or(isNull(column), eq(column, ''))

/** Gives variants without a picture the one of their parent. */
export async function fixChildProductPhotos() {
  const parent = alias(productos, 'parent')
  try {
    await write('fixChildProductPhotos', (tx) =>
      tx
        .update(productos)
        .set({ imagenUrl: sql`${parent.imagenUrl}`, imagenLocalUri: sql`${parent.imagenLocalUri}` })
        .from(parent)
        .where(
          and(
            eq(productos.parentId, parent.id),
            alive(productos),
            isEmpty(productos.imagenUrl),
            isEmpty(productos.imagenLocalUri),
            or(gt(parent.imagenUrl, ''), gt(parent.imagenLocalUri, '')),
            // A picture that is not uploaded yet stands in the record itself, and is too large to be copied.
            sql`ifnull(${parent.imagenUrl}, '') not like 'data:%'`,
          ),
        ),
    )
  } catch (error) {
    console.error('[dbFixes] pictures of variants:', error)
  }
}

const LOCATIONS_MOVED = 'has_migrated_product_locations_to_pivot_v2'

/**
 * Turns the single location that products used to have into a link, once per device. Call it when the first
 * synchronisation is complete: before that there are no products to look at, and it would count as done.
 */
export async function ejecutarMigracionUbicacionesV2() {
  try {
    if ((await AsyncStorage.getItem(LOCATIONS_MOVED)) === 'true') return
    await write('ejecutarMigracionUbicacionesV2', async (tx) => {
      const now = sql<number>`${Date.now()}`
      const located = and(alive(productos), gt(productos.ubicacionId, ''))
      const liveLink = tx
        .select({ id: productoUbicaciones.id })
        .from(productoUbicaciones)
        .where(
          and(
            eq(productoUbicaciones.productoId, productos.id),
            eq(productoUbicaciones.ubicacionId, productos.ubicacionId),
            alive(productoUbicaciones),
          ),
        )
      await tx
        .insert(productoUbicaciones)
        .select(
          tx
            .select({
              // The same id on every device: two phones that do this at once make one link, not two.
              id: sql<string>`${productos.userId} || '-' || ${productos.id} || '-' || ${productos.ubicacionId}`.as(
                'id',
              ),
              productoId: productos.id,
              ubicacionId: sql<string>`${productos.ubicacionId}`.as('ubicacion_id'),
              createdAt: now.as('created_at'),
              lastModifiedAt: now.as('last_modified_at'),
              userId: productos.userId,
              isDeleted: productos.isDeleted,
            })
            .from(productos)
            .where(and(located, notExists(liveLink))),
        )
        .onConflictDoUpdate({ target: productoUbicaciones.id, set: { isDeleted: false } })
      // Otherwise the next new device would make the link again after somebody has removed it.
      await tx.update(productos).set({ ubicacionId: null }).where(located)
    })
    await AsyncStorage.setItem(LOCATIONS_MOVED, 'true')
  } catch (error) {
    console.error('[dbFixes] locations of products:', error)
  }
}

/** For the full reset: the records that come afterwards may need the fix again. */
export const clearLocationFixMark = () => AsyncStorage.removeItem(LOCATIONS_MOVED)
