import { and, asc, eq, ne } from 'drizzle-orm'
import { db, type Tx, write } from '../../database'
import { sameEverywhere } from '../../database/query/conditions'
import { newRecord } from '../../database/records/newRecord'
import { type Usuario, userTiendas, usuarios } from '../../database/tables'
import { deriveId, newId, textInId } from '../../lib/ids'
import { isLocalUser, normalizeEmail } from '../business/localUser'
import { requireOwner } from '../business/permissions'
import { useAuthStore } from '../business/useAuthStore'
import { isOffline } from '../firebase/reachability'
import { addUserInvitation, deleteUserInvitation, isInvitable, updateUserInvitation } from './invitations'

export interface CollaboratorDetails {
  nombre: string
  correo: string
  telefono?: string | null
  /** The access profile. */
  perfilId?: string | null
  /** For each store offered, by its id, whether he may enter it. */
  tiendas?: Record<string, boolean>
}

/** What is wrong with the address of a collaborator, new or `current`, in words for the owner. */
export async function findEmailProblem(correo: string, current?: Usuario): Promise<string | undefined> {
  const email = normalizeEmail(correo)
  if (!isInvitable(email)) return 'Escribe un correo electrónico válido.'
  if (email === normalizeEmail(useAuthStore.getState().user?.email ?? '')) return 'Este es tu propio correo.'
  const [other] = await db
    .select()
    .from(usuarios)
    .where(and(isLocalUser(email), ne(usuarios.id, current?.id ?? '')))
    .limit(1)
  return other && `${other.nombre} ya tiene este correo.`
}

/** Whether saving will send an invitation. That takes an owner with a confirmed address. */
export const needsInvitation = (correo: string, current?: Usuario) =>
  normalizeEmail(correo) !== normalizeEmail(current?.correoElectronico ?? '')

// The invitation is written before the record: when it fails nothing has changed, and the owner can try again.

export async function createUserWithInvitation(details: CollaboratorDetails): Promise<Usuario> {
  const ownerId = await requireOwner()
  const correoElectronico = await checkEmail(details.correo)
  await addUserInvitation(ownerId, correoElectronico)
  return write('createUser', async (tx) => {
    // With the same id, two phones that invite him at the same time make one record. Of two, one would keep old rights.
    const id = deriveId(ownerId, 'usuario', textInId(correoElectronico))
    const usuario: Usuario = {
      ...newRecord(ownerId),
      // A collaborator who was removed and comes back gets a new record: the stores of then still belong to the old one.
      id: (await tx.$count(usuarios, eq(usuarios.id, id))) ? newId() : id,
      nombre: details.nombre.trim(),
      correoElectronico,
      telefono: details.telefono?.trim() ?? '',
      photoUrl: null,
      perfilId: details.perfilId ?? null,
    }
    await tx.insertOnce(usuarios, usuario)
    await assignStores(tx, usuario, details.tiendas)
    return usuario
  })
}

/** Details left out stay as they are. */
export async function updateUserWithInvitation(
  usuario: Usuario,
  details: CollaboratorDetails,
): Promise<void> {
  const ownerId = await requireOwner()
  const correoElectronico = await checkEmail(details.correo, usuario)
  // With the same address his invitation exists already. It is written again in case it was lost, and that may fail.
  const keepsAddress = !needsInvitation(correoElectronico, usuario)
  if (!keepsAddress || useAuthStore.getState().user?.emailVerified) {
    await updateUserInvitation(ownerId, usuario.correoElectronico, correoElectronico).catch(
      (error: Error) => {
        if (!keepsAddress || !isOffline(error.cause)) throw error
      },
    )
  }
  await write('updateUser', async (tx) => {
    await tx
      .update(usuarios)
      .set({
        nombre: details.nombre.trim(),
        correoElectronico,
        telefono: details.telefono?.trim(),
        perfilId: details.perfilId ?? undefined,
      })
      .where(eq(usuarios.id, usuario.id))
    await assignStores(tx, usuario, details.tiendas)
  })
}

export async function deleteUserWithInvitation(usuario: Usuario): Promise<void> {
  const ownerId = await requireOwner()
  await deleteUserInvitation(ownerId, usuario.correoElectronico)
  await write('deleteUser', (tx) =>
    tx.update(usuarios).set({ isDeleted: true }).where(eq(usuarios.id, usuario.id)),
  )
}

/** Deletes an invitation that has no collaborator's record. */
export const withdrawInvitation = async (email: string) => deleteUserInvitation(await requireOwner(), email)

async function checkEmail(correo: string, current?: Usuario): Promise<string> {
  const problem = await findEmailProblem(correo, current)
  if (problem) throw new Error(problem)
  return normalizeEmail(correo)
}

async function assignStores(tx: Tx, usuario: Usuario, wanted: Record<string, boolean> = {}) {
  const links = await tx
    .select()
    .from(userTiendas)
    .where(eq(userTiendas.usuarioId, usuario.id))
    .orderBy(asc(userTiendas.isDeleted), sameEverywhere(userTiendas))
  for (const [tiendaId, isGranted] of Object.entries(wanted)) {
    const ofStore = links.filter((link) => link.tiendaId === tiendaId)
    if (isGranted && !ofStore.length) {
      await tx.insert(userTiendas).values({ usuarioId: usuario.id, tiendaId, userId: usuario.userId })
    }
    // Two devices may each have made a link: all have to go, or he could still enter the store.
    for (const { id, isDeleted } of isGranted ? ofStore.slice(0, 1) : ofStore) {
      if (isDeleted !== isGranted) continue
      await tx.update(userTiendas).set({ isDeleted: !isGranted }).where(eq(userTiendas.id, id))
    }
  }
}
