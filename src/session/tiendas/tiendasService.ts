import { and, eq, ne } from 'drizzle-orm'
import { db, type Reader, write } from '../../database'
import { ownedBy } from '../../database/query/conditions'
import { type Tienda, tiendas } from '../../database/tables'
import { Problem } from '../../lib/problems'
import { requirePermission } from '../business/permissions'
import { useAuthStore } from '../business/useAuthStore'
import { openBusiness } from '../business/workplace'
import { isLocalPicture, savePicture } from '../files/uploadFile'
import { changeRecord } from '../records/changeRecord'

/** What people fill into the form of a store. */
export interface TiendaDetails {
  nombre: string
  telefono: string
  direccion: string
  foto_uri: string | null
}

/** Creates a store, and gives its id. */
export async function createTienda(details: TiendaDetails): Promise<string> {
  await requirePermission('sucursales_crear')
  const columns = { ...(await toColumns(details)), nombre: details.nombre.trim() }
  const [tienda] = await write('createTienda', (tx) =>
    tx
      .insert(tiendas)
      .values({ ...columns, store__id: `store_${Date.now()}`, userId: openBusiness() })
      .returning(),
  )
  return tienda!.id
}

export async function updateTienda(id: string, changes: Partial<TiendaDetails>): Promise<void> {
  await requirePermission('sucursales_editar')
  await changeRecord(tiendas, id, await toColumns(changes))
}

/**
 * Closes a store. It stays for the records that name it. Users who work in it are moved to another one by
 * `useActiveStore`.
 */
export async function deleteTienda(tienda: Tienda): Promise<void> {
  await requirePermission('sucursales_eliminar')
  await write('deleteTienda', async (tx) => {
    await requireOtherStore(tienda, tx)
    await tx.update(tiendas).set({ isDeleted: true }).where(eq(tiendas.id, tienda.id))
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
