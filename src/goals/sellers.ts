import { db, type Reader } from '../database'
import { ownedBy } from '../database/conditions'
import { type Usuario, usuarios } from '../database/tables'

/** Whoever may sell, or has a record for another reason. */
export const queryUsuarios = (ownerId: string, reader: Reader = db) =>
  reader.select().from(usuarios).where(ownedBy(usuarios, ownerId))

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
  const owner = { id: ownerId, nombre: rows.find(isOwners)?.nombre || ownerName || 'Propietario' }
  const others = rows.filter((usuario) => !isOwners(usuario))
  return [owner, ...others.sort((a, b) => a.nombre.localeCompare(b.nombre, 'es'))]
}

/**
 * The ids by which sales name who made them: a collaborator's record, but the owner's sign-in, or his record in older
 * ones. A goal may hold either of his.
 */
export function idsOfSeller(rows: Usuario[], usuarioId: string, ownerId: string): string[] {
  const ofOwner = [ownerId, ...rows.filter(isOwners).map(({ id }) => id)]
  return ofOwner.includes(usuarioId) ? ofOwner : [usuarioId]
}
