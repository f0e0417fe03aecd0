import { and, eq, inArray, isNull, or } from 'drizzle-orm'
import { db, write } from '../../database'
import { alive, ownedBy } from '../../database/query/conditions'
import { newRecord } from '../../database/records/newRecord'
import { type Ubicacion, ubicaciones } from '../../database/tables'
import { Problem } from '../../lib/problems'
import { openBusiness } from '../../session/business/workplace'
import { changeRecord } from '../../session/records/changeRecord'
import { unusedId } from '../idsInUse'
import { placeId } from './findOrCreatePlaces'
import { locationTree } from './locationTree'

/** The storage locations of a store, by name. */
export const queryUbicaciones = (ownerId: string, tiendaId: string) =>
  db
    .select()
    .from(ubicaciones)
    .where(and(ownedBy(ubicaciones, ownerId), eq(ubicaciones.tiendaId, tiendaId)))
    .orderBy(ubicaciones.nombre)

export const queryUbicacion = (id: string) =>
  db
    .select()
    .from(ubicaciones)
    .where(and(eq(ubicaciones.id, id), alive(ubicaciones)))

/** What people fill into the form of a location. */
export interface UbicacionDetails {
  nombre: string
  descripcion: string
}

const toColumns = ({ nombre, descripcion }: Partial<UbicacionDetails>) => ({
  nombre: nombre?.trim(),
  descripcion: descripcion === undefined ? undefined : descripcion.trim() || null,
})

/** Creates a location and gives its id. Without a store it will belong to the first one that is opened: `adoptUbicaciones`. */
export async function createUbicacion(
  details: UbicacionDetails,
  { parentId, tiendaId }: Pick<Ubicacion, 'parentId' | 'tiendaId'>,
): Promise<string> {
  const nombre = details.nombre.trim()
  if (!nombre) throw new Problem('El nombre de la ubicación no puede estar vacío.')
  const ownerId = openBusiness()
  const row = { ...newRecord(ownerId), ...toColumns(details), nombre, parentId, tiendaId }
  return write('createUbicacion', async (tx) => {
    const id = await unusedId(tx, ubicaciones, placeId({ ownerId, tiendaId }, { parentId, nombre }))
    await tx.insertOnce(ubicaciones, { ...row, id })
    return id
  })
}

export const updateUbicacion = (id: string, changes: Partial<UbicacionDetails>) =>
  changeRecord(ubicaciones, id, toColumns(changes))

/** Deletes a location and all that lie in it. Products keep their links: readers bear the missing row. */
export async function deleteUbicacion({ id, tiendaId }: Ubicacion): Promise<void> {
  await write('deleteUbicacion', async (tx) => {
    const inStore = tiendaId ? eq(ubicaciones.tiendaId, tiendaId) : isNull(ubicaciones.tiendaId)
    const places = await tx
      .select()
      .from(ubicaciones)
      .where(and(inStore, alive(ubicaciones)))
    const gone = locationTree(places)
      .subtree(id)
      .map((place) => place.id)
    await tx.delete(ubicaciones).where(inArray(ubicaciones.id, gone))
  })
}

/** Locations that an import made before there was a store belong to the store that is opened first. */
export async function adoptUbicaciones(ownerId: string, tiendaId: string): Promise<void> {
  const withoutStore = and(
    ownedBy(ubicaciones, ownerId),
    or(isNull(ubicaciones.tiendaId), eq(ubicaciones.tiendaId, '')),
  )
  const [orphan] = await db.select({ id: ubicaciones.id }).from(ubicaciones).where(withoutStore).limit(1)
  if (!orphan) return
  await write('adoptUbicaciones', (tx) => tx.update(ubicaciones).set({ tiendaId }).where(withoutStore))
}
