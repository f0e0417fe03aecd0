import { and, eq, ne, sql } from 'drizzle-orm'
import { db, type Reader } from '../../database'
import { alive, sameEverywhere } from '../../database/query/conditions'
import { type Usuario, usuarios } from '../../database/tables'

/** Invitations hold addresses in this form, and so do the records that this version writes. */
export const normalizeEmail = (email: string) => email.trim().toLowerCase()

const address = sql`lower(trim(${usuarios.correoElectronico}))`

/** The collaborator with an address. Records that arrived without one belong to nobody. */
export const isLocalUser = (email: string | null | undefined) =>
  and(eq(address, normalizeEmail(email ?? '')), ne(address, ''), alive(usuarios))

/** The record of a signed-in collaborator in the business on this device. */
export async function getLocalUserByEmail(
  email: string | null | undefined,
  reader: Reader = db,
): Promise<Usuario | null> {
  try {
    const [usuario] = await reader
      .select()
      .from(usuarios)
      .where(isLocalUser(email))
      .orderBy(sameEverywhere(usuarios))
      .limit(1)
    return usuario ?? null
  } catch (error) {
    console.error('Error al buscar usuario local por email:', error)
    return null
  }
}
