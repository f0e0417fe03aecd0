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

/** What people tell about themselves. */
export interface OwnProfile {
  nombre: string
  telefono: string
  photoUrl: string
}

export const NAMED_BY_OWNER = 'Tu nombre lo cambia el dueño del negocio.'

const inTurn = takeTurns()

/** Saves what was changed. One after the other: two at once would each make a record of the same person. */
export const saveOwnProfile = (changes: Partial<OwnProfile>): Promise<void> => inTurn(() => save(changes))

async function save({ photoUrl: photo, ...changes }: Partial<OwnProfile>) {
  const { user } = useAuthStore.getState()
  if (!user?.email) return
  const { uid, email } = user
  const ownerId = openBusiness()
  const isOwner = uid === ownerId
  // Cuts and the trail say by it who did something: he could take somebody else's.
  if (!isOwner && changes.nombre !== undefined) throw new Problem(NAMED_BY_OWNER)
  const photoUrl =
    photo && isLocalPicture(photo)
      ? await savePicture(photo, `profile_images/${uid}_${Date.now()}.jpg`)
      : photo
  const columns = { ...changes, ...(photoUrl !== undefined && { photoUrl }) }
  const saved = await write('saveOwnProfile', async (tx) => {
    let usuario = await getLocalUserByEmail(email, tx)
    if (!usuario) {
      // The cloud takes the record of a collaborator only from the owner. One made here would hide his, with all rights.
      if (!isOwner) throw new Problem('El dueño del negocio todavía no termina de agregarte.')
      // An owner has no record until he tells something about himself. What he typed is written after that, as a change:
      // his other phone may have made the record, too, and knows only the name of his account.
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
  // In his own business a collaborator may have another name.
  await updateAccount(isOwner ? saved.nombre : undefined, photoUrl)
  void sendRemoteNotification(uid, {
    titulo: '👤 Perfil actualizado',
    mensaje: `Los datos del perfil de "${saved.nombre}" han sido modificados.`,
    tipo: 'info',
    alertSwitch: 'perfilSeguridadAlertEnabled',
  })
}

/** The account shows itself on all devices, so it takes only pictures that all can open. */
async function updateAccount(displayName?: string, photo?: string) {
  const account = auth.currentUser
  if (!account) return
  const profile = {
    ...(displayName !== undefined && { displayName }),
    ...(photo && !isLocalPicture(photo) && { photoURL: photo }),
  }
  if (Object.keys(profile).length === 0) return
  try {
    // Without a connection the SDK would go on trying, and the next thing typed would wait for it.
    await thisDevice.reachability.cloudTime()
    await updateProfile(account, profile).catch(() => updateProfile(account, profile))
    await reload(account)
    useAuthStore.getState().setUser(account)
  } catch (error) {
    console.warn('[perfil] the account keeps its old name and photo:', error)
  }
}
