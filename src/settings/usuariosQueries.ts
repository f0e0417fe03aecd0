import { and, eq } from 'drizzle-orm'
import { db } from '../database'
import { alive, ownedBy } from '../database/query/conditions'
import { type Usuario, userTiendas, usuarios } from '../database/tables'
import { normalizeEmail } from '../session/business/localUser'
import type { Account } from '../session/business/useAuthStore'

export const queryUsuarios = (ownerId: string) => db.select().from(usuarios).where(ownedBy(usuarios, ownerId))

export const queryUsuario = (id: string) =>
  db
    .select()
    .from(usuarios)
    .where(and(eq(usuarios.id, id), alive(usuarios)))

/** The stores that a collaborator may enter. */
export const queryStoreAccess = (usuarioId: string) =>
  db
    .select({ tiendaId: userTiendas.tiendaId })
    .from(userTiendas)
    .where(and(eq(userTiendas.usuarioId, usuarioId), alive(userTiendas)))

/** By name, without the owner: he may have a row too, which keeps his own profile. */
export function collaboratorsAmong(rows: Usuario[], owner: Account): Usuario[] {
  const ownEmail = normalizeEmail(owner.email ?? '')
  return rows
    .filter(({ id, correoElectronico }) => id !== owner.uid && normalizeEmail(correoElectronico) !== ownEmail)
    .sort((a, b) => a.nombre.localeCompare(b.nombre, 'es'))
}

/** An invitation without a collaborator. Its id is the address. */
export type LoneInvitation = Pick<Usuario, 'id'> & { nombre?: undefined }

/** Who may open the business without being its collaborator, like somebody dismissed on two phones at once. */
export function loneInvitations(invited: string[], rows: Usuario[]): LoneInvitation[] {
  const known = new Set(rows.map(({ correoElectronico }) => normalizeEmail(correoElectronico)))
  return invited.filter((email) => !known.has(email)).map((id) => ({ id }))
}
