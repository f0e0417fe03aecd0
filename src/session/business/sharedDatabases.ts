import {
  collection,
  type DocumentData,
  doc,
  getDocFromServer,
  getDocsFromServer,
  limit,
  query,
  where,
} from 'firebase/firestore'
import { within } from '../../lib/within'
import { db, reconnect, renewToken } from '../firebase/firebase'
import { normalizeEmail } from './localUser'
import type { Account } from './useAuthStore'
import { type AvailableDatabase, useDatabaseSelectionStore } from './useDatabaseSelectionStore'

/** How long businesses that are known wait for their names, in ms. */
const NAMING = 500
const LONGEST_NAME = 80
/** Company records read of a business. A stranger who invites may have thousands. */
const MOST_COMPANIES = 5

/** Names on their way, of each search. */
const coming = new Set<Promise<unknown>>()

interface Owner {
  email?: string
  /** What else may name his business. */
  names: unknown[]
}

export interface Search {
  /** Reads nothing of the businesses themselves, only who has invited the user. */
  onlyOwners?: boolean
}

/**
 * The businesses that others share with the user. A stranger may invite, too, and on a slow line his records take minutes: names
 * that come late are entered in the list that is offered by then.
 */
export async function findSharedDatabases(
  { email, emailVerified }: Account,
  { onlyOwners }: Search = {},
): Promise<AvailableDatabase[]> {
  if (!email) return []
  if (emailVerified) await renewToken()
  // From the server: without a connection the SDK would answer that there are none.
  const invitations = await getDocsFromServer(
    query(collection(db, 'invitations'), where('guest_email', '==', normalizeEmail(email))),
  )
  const describe = (invitation: DocumentData, owner?: Owner, companyName?: unknown) => ({
    ...namesOf(invitation, owner, companyName),
    ownerId: invitation.owner_id,
    isOwnDatabase: false,
    needsConfirmation: !emailVerified,
  })
  const shared: AvailableDatabase[] = invitations.docs.map((invitation) => describe(invitation.data()))
  const naming = invitations.docs.map(async (document, place) => {
    const invitation = document.data()
    const enter = (named: AvailableDatabase) => {
      useDatabaseSelectionStore.getState().replaceDatabase(shared[place]!, named)
      shared[place] = named
    }
    // The address comes first: it is short, whatever he has stored as his company.
    const owner = await findOwner(invitation.owner_id)
    enter(describe(invitation, owner))
    // The cloud shows company data only to members, and who hasn't confirmed his address isn't one yet.
    if (emailVerified && !onlyOwners)
      enter(describe(invitation, owner, await findCompanyName(invitation.owner_id)))
  })
  const all = Promise.all(naming).finally(() => coming.delete(all))
  coming.add(all)
  await within(NAMING, all)
  return shared
}

/** Gives up names that are still on their way: the business that was chosen would wait for them. */
export async function stopNaming(): Promise<void> {
  if (coming.size) await reconnect()
}

function namesOf(
  { owner_id: ownerId, business_name, negocio_nombre }: DocumentData,
  owner: Owner = { names: [] },
  companyName?: unknown,
) {
  const names = [companyName, ...owner.names, business_name, negocio_nombre]
  return {
    ownerEmail: owner.email ?? `Datos de ${ownerId}`,
    businessName: names.map(nameFrom).find(Boolean) ?? owner.email ?? `Negocio (${ownerId.slice(0, 5)}...)`,
  }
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

async function findOwner(ownerId: string): Promise<Owner> {
  try {
    const owner = (await getDocFromServer(doc(db, 'users', ownerId))).data()
    if (!owner) return { names: [] }
    return {
      // Anybody may register with the address of somebody else, but he can't confirm it.
      email: nameFrom(owner.confirmedEmail) || `Propietario (${ownerId.slice(0, 5)}...)`,
      names: [owner.businessName, owner.nombreNegocio, owner.empresaNombre],
    }
  } catch (error) {
    console.warn('[App] Error fetching users for invitations:', error)
    return { names: [] }
  }
}
