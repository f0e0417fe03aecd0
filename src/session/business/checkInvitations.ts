import { pause } from '../../lib/slices'
import { LATE, within } from '../../lib/within'
import { reconnect } from '../firebase/firebase'
import { findSharedDatabases, type Search, stopNaming } from './sharedDatabases'
import { useActiveStore } from './useActiveStore'
import { type Account, useAuthStore } from './useAuthStore'
import { type AvailableDatabase, useDatabaseSelectionStore } from './useDatabaseSelectionStore'

const PATIENCE = 3000
/** The same for somebody who has a business open, and goes on meanwhile. */
const LONG_PATIENCE = 10_000

const selection = useDatabaseSelectionStore.getState

/**
 * Looks for businesses that others share with the user. Without any he works in his own; otherwise he is asked. When
 * the search fails he decides what to do, since an invited collaborator would wonder at an empty shop. Never rejects.
 */
export async function checkInvitations(user: Account): Promise<void> {
  const own = ownDatabaseOf(user)
  if (selection().invitationLookup === 'failed') await reconnect()
  const offered = [own]
  selection().setAvailableDatabases(offered)
  selection().setInvitationLookup('pending')
  // False after a sign-out, a choice or a newer search.
  const isCurrent = () => selection().availableDatabases === offered && !selection().isSelectionFinalized

  const search = findSharedDatabases(user).then(
    (shared) => {
      if (isCurrent()) offer(own, shared)
    },
    (error) => console.warn('Error al verificar invitaciones:', error),
  )
  await within(PATIENCE, search)
  // An answer that comes later still counts.
  if (isCurrent()) selection().setInvitationLookup('failed')
}

const ownDatabaseOf = ({ uid, email }: Account): AvailableDatabase => ({
  ownerId: uid,
  ownerEmail: email || 'Mi base de datos',
  isOwnDatabase: true,
})

/**
 * Lists the businesses that others share with the user, while another one stays open, and gives them. Nothing when the cloud
 * doesn't answer.
 */
export async function findInvitations(search?: Search): Promise<AvailableDatabase[] | undefined> {
  const account = () => useAuthStore.getState().user
  const end = Date.now() + LONG_PATIENCE
  for (let user = account(); user && Date.now() < end; user = account()) {
    try {
      const found = await within(end - Date.now(), findSharedDatabases(user, search))
      if (found === LATE) return
      // He has signed out, or has confirmed his address, which opens to him what he was invited to.
      if (account() !== user) continue
      if (selection().isSelectionFinalized) selection().listFound(ownDatabaseOf(user), found)
      return found
    } catch (error) {
      // What is read while the synchronisation connects anew fails at once.
      console.warn('Error al verificar invitaciones:', error)
      await pause(1000)
    }
  }
}

function offer(own: AvailableDatabase, shared: AvailableDatabase[]) {
  selection().listFound(own, shared)
  if (shared.length) return selection().showModal()
  selection().setSelectedOwnerId(own.ownerId)
  selection().finalizeSelection()
}

/** Opens a business for good, until the user signs out. */
export async function chooseDatabase({ ownerId, needsConfirmation }: AvailableDatabase): Promise<void> {
  if (needsConfirmation) throw new Error('Confirma tu correo electrónico para abrir este negocio.')
  await stopNaming()
  // Nothing is synchronised until the stores of the other business are known.
  if (selection().selectedOwnerId !== ownerId)
    useDatabaseSelectionStore.setState({ isSelectionFinalized: false })
  selection().setSelectedOwnerId(ownerId)
  await useActiveStore.getState().loadActiveStore(ownerId)
  selection().finalizeSelection()
  selection().hideModal()
}

/** Leaves the open business, and offers all that the user may open. */
export async function chooseAgain(): Promise<void> {
  const { user } = useAuthStore.getState()
  selection().reset()
  if (user) await checkInvitations(user)
}
