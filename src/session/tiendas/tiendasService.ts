import { and, eq, ne } from 'drizzle-orm'
import { db, type Reader, write } from '../../database'
import { alive, ownedBy } from '../../database/conditions'
import { type Tienda, tiendas } from '../../database/tables'
import { Problem } from '../../lib/problems'
import { requirePermission } from '../business/permissions'
import { useAuthStore } from '../business/useAuthStore'
import { useDatabaseSelectionStore } from '../business/useDatabaseSelectionStore'
import { isLocalPicture, savePicture } from '../files/uploadFile'

/** What people fill into the form of a store. */
export interface TiendaDetails {
  nombre: string
  telefono: string
  direccion: string
  foto_uri: string | null
}

export async function createTienda(details: TiendaDetails): Promise<void> {
  await requirePermission('sucursales_crear')
  const userId = useDatabaseSelectionStore.getState().selectedOwnerId!
  const columns = { ...(await toColumns(details)), nombre: details.nombre.trim() }
  await write('createTienda', (tx) =>
    tx.insert(tiendas).values({ ...columns, store__id: `store_${Date.now()}`, userId }),
  )
}

/** Details left out stay as they are, or as another device changes them meanwhile. */
export async function updateTienda(id: string, changes: Partial<TiendaDetails>): Promise<void> {
  await requirePermission('sucursales_editar')
  const columns = await toColumns(changes)
  const updated = await write('updateTienda', (tx) =>
    tx
      .update(tiendas)
      .set({ ...columns, lastModifiedAt: Date.now() })
      .where(and(eq(tiendas.id, id), alive(tiendas)))
      .returning({ id: tiendas.id }),
  )
  if (!updated.length) throw new Error('The store was deleted meanwhile')
}

/** Whoever works in it goes on in another one: the active store follows the table. */
export async function deleteTienda(tienda: Tienda): Promise<void> {
  await requirePermission('sucursales_eliminar')
  await write('deleteTienda', async (tx) => {
    await requireOtherStore(tienda, tx)
    await tx.delete(tiendas).where(eq(tiendas.id, tienda.id))
  })
}

/** Refuses the only store of a business: all its stock would go with it. */
export async function requireOtherStore({ id, userId }: Tienda, reader: Reader = db): Promise<void> {
  const others = await reader.$count(tiendas, and(ownedBy(tiendas, userId), ne(tiendas.id, id)))
  if (!others) throw new Problem('Es tu única sucursal. Crea otra antes de eliminarla.')
}

const toColumns = async ({ nombre, telefono, direccion, foto_uri }: Partial<TiendaDetails>) => ({
  nombre: nombre?.trim(),
  telefono: telefono?.trim(),
  direccion: direccion?.trim(),
  foto_uri: await sendPhoto(foto_uri),
})

async function sendPhoto(photo: string | null | undefined) {
  const { user } = useAuthStore.getState()
  if (!photo || !user || !isLocalPicture(photo)) return photo
  return savePicture(photo, `stores/${user.uid}/store_img_${Date.now()}.jpg`)
}
