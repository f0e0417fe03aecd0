import { eq } from 'drizzle-orm'
import { db, type Reader } from '../../database'
import { sameEverywhere } from '../../database/query/conditions'
import { type Usuario, usuarios } from '../../database/tables'
import { normalizeEmail } from '../../session/business/localUser'

/** Whoever may sell, or has a record for another reason. Those dismissed, too: what they sold still counts. */
export const queryUsuarios = (ownerId: string, reader: Reader = db) =>
  reader.select().from(usuarios).where(eq(usuarios.userId, ownerId)).orderBy(sameEverywhere(usuarios))

/**
 * The owner needs no record, but may have one for his name and photo. It gives him no access profile, without which
 * nobody else gets to sell.
 */
const isOwners = ({ perfilId }: Usuario) => !perfilId

/** Somebody whose sales a goal can count. */
interface Seller {
  id: string
  nombre: string
}

/** Whom a goal can be for: the owner, and his collaborators by name. */
export function sellersAmong(rows: Usuario[], ownerId: string, ownerName?: string | null): Seller[] {
  const owner = {
    id: ownerId,
    nombre:
      rows.find((usuario) => isOwners(usuario) && !usuario.isDeleted)?.nombre || ownerName || 'Propietario',
  }
  const others = rows.filter((usuario) => !isOwners(usuario) && !usuario.isDeleted)
  return [owner, ...others.sort((a, b) => a.nombre.localeCompare(b.nombre, 'es'))]
}

/**
 * The ids by which sales name who made them: the owner's sign-in, or his record in older ones, and all records of a
 * collaborator. He gets a new one when he is invited again. A goal may hold any of them.
 */
export function idsOfSeller(rows: Usuario[], usuarioId: string, ownerId: string): string[] {
  const ofOwner = [ownerId, ...rows.filter(isOwners).map(({ id }) => id)]
  if (ofOwner.includes(usuarioId)) return ofOwner
  const address = (row: Usuario) => normalizeEmail(row.correoElectronico)
  const chosen = rows.find(({ id }) => id === usuarioId)
  const same = rows.filter((row) => chosen && address(row) && address(row) === address(chosen))
  return [...new Set([usuarioId, ...same.map(({ id }) => id)])]
}
