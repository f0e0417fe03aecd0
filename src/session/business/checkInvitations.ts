import { collection, doc, getDocFromServer, getDocsFromServer, limit, query, where } from 'firebase/firestore'
import { pause } from '../../lib/slices'
import { LATE, within } from '../../lib/within'
import { db, reconnect, renewToken } from '../firebase/firebase'
import { normalizeEmail } from './localUser'
import { useActiveStore } from './useActiveStore'
import { type Account, useAuthStore } from './useAuthStore'
import { type AvailableDatabase, useDatabaseSelectionStore } from './useDatabaseSelectionStore'

const PATIENCE = 3000
/** The same for somebody who has a business open, and goes on meanwhile. */
const LONG_PATIENCE = 10_000
const LONGEST_NAME = 80
/** Company records read of a business. A stranger who invites may have thousands, which would hold up the sign-in. */
const MOST_COMPANIES = 5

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
      if (isCurrent()) offer([own, ...shared])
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
 * The businesses that others share with the user, while another one stays open. Nothing when the cloud doesn't answer.
 */
export async function findInvitations(user: Account): Promise<AvailableDatabase[] | undefined> {
  const end = Date.now() + LONG_PATIENCE
  while (Date.now() < end) {
    try {
      const found = await within(end - Date.now(), findSharedDatabases(user))
      return found === LATE ? undefined : found
    } catch (error) {
      // What is read while the synchronisation connects anew fails at once.
      console.warn('Error al verificar invitaciones:', error)
      await pause(1000)
    }
  }
}

/** Asks the user which of these businesses and his own to open. The open one stays until he has chosen another. */
export function offerDatabases(user: Account, shared: readonly AvailableDatabase[]) {
  selection().setAvailableDatabases([ownDatabaseOf(user), ...shared])
  selection().setInvitationLookup('done')
  selection().showModal()
}

function offer(databases: AvailableDatabase[]) {
  selection().setAvailableDatabases(databases)
  selection().setInvitationLookup('done')
  if (databases.length > 1) return selection().showModal()
  selection().setSelectedOwnerId(databases[0]!.ownerId)
  selection().finalizeSelection()
}

/** Opens a business for good, until the user signs out. */
export async function chooseDatabase({ ownerId, needsConfirmation }: AvailableDatabase): Promise<void> {
  if (needsConfirmation) throw new Error('Confirma tu correo electrónico para abrir este negocio.')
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

async function findSharedDatabases({ email, emailVerified }: Account): Promise<AvailableDatabase[]> {
  if (!email) return []
  if (emailVerified) await renewToken()
  // From the server: without a connection the SDK would answer that there are none.
  const invitations = await getDocsFromServer(
    query(collection(db, 'invitations'), where('guest_email', '==', normalizeEmail(email))),
  )
  if (invitations.empty) return []
  return Promise.all(
    invitations.docs.map(async (invitation) => {
      const { owner_id: ownerId, business_name, negocio_nombre } = invitation.data()
      const [companyName, owner] = await Promise.all([
        // The cloud shows company data only to members, and who hasn't confirmed his address isn't one yet.
        emailVerified ? findCompanyName(ownerId) : undefined,
        findOwner(ownerId),
      ])
      return {
        ownerId,
        ownerEmail: owner.email ?? `Datos de ${ownerId}`,
        businessName:
          [companyName, ...owner.names, business_name, negocio_nombre].map(nameFrom).find(Boolean) ??
          owner.email ??
          `Negocio (${ownerId.slice(0, 5)}...)`,
        isOwnDatabase: false,
        needsConfirmation: !emailVerified,
      }
    }),
  )
}

/** Whoever invites may have stored anything, and a stranger may invite too: only a short line is a name. */
const nameFrom = (value: unknown) =>
  typeof value === 'string' ? value.replace(/\s+/g, ' ').trim().slice(0, LONGEST_NAME) : ''

async function findCompanyName(ownerId: string): Promise<unknown> {
  try {
    const companies = await getDocsFromServer(
      query(collection(db, 'empresas'), where('user_id', '==', ownerId), limit(MOST_COMPANIES)),
    )
    // Results come in the order of their ids: the first one is the company whose name the business itself shows.
    return companies.docs
      .find((company) => company.get('nombre') && !company.get('is_deleted'))
      ?.get('nombre')
  } catch (error) {
    console.warn('[App] Error fetching empresas for invitations:', error)
  }
}

async function findOwner(ownerId: string): Promise<{ email?: string; names: unknown[] }> {
  try {
    const owner = (await getDocFromServer(doc(db, 'users', ownerId))).data()
    if (!owner) return { names: [] }
    return {
      email: owner.email || `Propietario (${ownerId.slice(0, 5)}...)`,
      names: [owner.businessName, owner.nombreNegocio, owner.empresaNombre],
    }
  } catch (error) {
    console.warn('[App] Error fetching users for invitations:', error)
    return { names: [] }
  }
}
