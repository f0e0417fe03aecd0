import { eq } from 'drizzle-orm'
import { reload, updateProfile } from 'firebase/auth'
import { write } from '../../database'
import { newRecord } from '../../database/records/newRecord'
import { usuarios } from '../../database/tables'
import { deriveId } from '../../lib/ids'
import { Problem } from '../../lib/problems'
import { takeTurns } from '../../lib/takeTurns'
import { getLocalUserByEmail, normalizeEmail } from '../../session/business/localUser'
import { auth, useAuthStore } from '../../session/business/useAuthStore'
import { openBusiness } from '../../session/business/workplace'
import { isLocalPicture, savePicture } from '../../session/files/uploadFile'
import { sendRemoteNotification } from '../../session/notifications/NotificationService'
import { thisDevice } from '../../session/sync/device'

/** The data that users enter about themselves. */
export interface OwnProfile {
  nombre: string
  telefono: string
  photoUrl: string
}

export const NAMED_BY_OWNER = 'Tu nombre lo cambia el dueño del negocio.'

const inTurn = takeTurns()

/** Saves changes of the own profile one after the other: two at once would each create a record of the user. */
export const saveOwnProfile = (changes: Partial<OwnProfile>): Promise<void> => inTurn(() => save(changes))

async function save({ photoUrl: photo, ...changes }: Partial<OwnProfile>) {
  const { user } = useAuthStore.getState()
  if (!user?.email) return
  const { uid, email } = user
  const ownerId = openBusiness()
  const isOwner = uid === ownerId
  // Cuts and the audit trail name people by it: a collaborator could take somebody else's name.
  if (!isOwner && changes.nombre !== undefined) throw new Problem(NAMED_BY_OWNER)
  const photoUrl =
    photo && isLocalPicture(photo)
      ? await savePicture(photo, `profile_images/${uid}_${Date.now()}.jpg`)
      : photo
  const columns = { ...changes, ...(photoUrl !== undefined && { photoUrl }) }
  const saved = await write('saveOwnProfile', async (tx) => {
    let usuario = await getLocalUserByEmail(email, tx)
    if (!usuario) {
      // Only the owner may create the record of a collaborator. One made here would never be sent, and hide his on
      // this phone.
      if (!isOwner) throw new Problem('El dueño del negocio todavía no termina de agregarte.')
      // The owner's record is created with the name of his account. What he typed is written afterwards as a
      // change, so that it wins when his other phone has created the same record.
      await tx.insertOnce(usuarios, {
        ...newRecord(ownerId),
        id: deriveId(ownerId, 'usuario', uid),
        nombre: user.displayName ?? '',
        correoElectronico: normalizeEmail(email),
      })
      usuario = (await getLocalUserByEmail(email, tx))!
    }
    await tx.update(usuarios).set(columns).where(eq(usuarios.id, usuario.id))
    return { ...usuario, ...columns }
  })
  // The name of a collaborator belongs to the business, not to his account.
  await updateAccount(isOwner ? saved.nombre : undefined, photoUrl)
  void sendRemoteNotification(uid, {
    titulo: '👤 Perfil actualizado',
    mensaje: `Los datos del perfil de "${saved.nombre}" han sido modificados.`,
    tipo: 'info',
    alertSwitch: 'perfilSeguridadAlertEnabled',
  })
}

/** Writes name and photo into the sign-in account. A photo that only this device has is left out. */
async function updateAccount(displayName?: string, photo?: string) {
  const account = auth.currentUser
  if (!account) return
  const profile = {
    ...(displayName !== undefined && { displayName }),
    ...(photo && !isLocalPicture(photo) && { photoURL: photo }),
  }
  if (Object.keys(profile).length === 0) return
  try {
    // Fails at once without a connection. `updateProfile` would go on trying, and hold up the next save.
    await thisDevice.reachability.cloudTime()
    await updateProfile(account, profile).catch(() => updateProfile(account, profile))
    await reload(account)
    useAuthStore.getState().setUser(account)
  } catch (error) {
    console.warn('[perfil] the account keeps its old name and photo:', error)
  }
}
