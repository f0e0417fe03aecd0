import { eq } from 'drizzle-orm'
import { db, type Reader } from '../../database'
import { sameEverywhere } from '../../database/query/conditions'
import { type Usuario, usuarios } from '../../database/tables'
import { normalizeEmail } from '../../session/business/localUser'

/** The owner's record, if there is one, and all collaborators. Dismissed ones too: what they sold still counts. */
export const queryUsuarios = (ownerId: string, reader: Reader = db) =>
  reader.select().from(usuarios).where(eq(usuarios.userId, ownerId)).orderBy(sameEverywhere(usuarios))

/**
 * Whether a record is the owner's own, which holds only his name and photo. It has no access profile (`perfilId`); all
 * collaborators have one.
 */
const isOwnersRecord = ({ perfilId }: Usuario) => !perfilId

/** Somebody whose sales a goal can count. */
interface Seller {
  id: string
  nombre: string
}

/** The people for whom a goal can be set: first the owner, then his collaborators by name. */
export function sellersAmong(rows: Usuario[], ownerId: string, ownerName?: string | null): Seller[] {
  const owner = {
    id: ownerId,
    nombre:
      rows.find((usuario) => isOwnersRecord(usuario) && !usuario.isDeleted)?.nombre ||
      ownerName ||
      'Propietario',
  }
  const others = rows.filter((usuario) => !isOwnersRecord(usuario) && !usuario.isDeleted)
  return [owner, ...others.sort((a, b) => a.nombre.localeCompare(b.nombre, 'es'))]
}

/**
 * All ids by which sales name one seller. The owner: his account's id, and in older sales that of his record. A
 * collaborator: the ids of all his records; each invitation makes one. `usuarioId` may be any of them.
 */
export function idsOfSeller(rows: Usuario[], usuarioId: string, ownerId: string): string[] {
  const ofOwner = [ownerId, ...rows.filter(isOwnersRecord).map(({ id }) => id)]
  if (ofOwner.includes(usuarioId)) return ofOwner
  const address = (row: Usuario) => normalizeEmail(row.correoElectronico)
  const chosen = rows.find(({ id }) => id === usuarioId)
  const same = rows.filter((row) => chosen && address(row) && address(row) === address(chosen))
  return [...new Set([usuarioId, ...same.map(({ id }) => id)])]
}
