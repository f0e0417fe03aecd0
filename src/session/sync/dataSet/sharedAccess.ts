import { collection, query, where } from 'firebase/firestore'
import { normalizeEmail } from '../../business/localUser'
import { type Device, thisDevice } from '../device'

/**
 * Whether the owner has taken back his invitation. Only a clear answer of the cloud counts: being refused the records
 * may as well be a mistake in its access rules.
 */
export async function isInvitationGone(
  ownerId: string,
  email: string,
  { firestore, reachability }: Device = thisDevice,
): Promise<boolean> {
  const own = query(collection(firestore, 'invitations'), where('guest_email', '==', normalizeEmail(email)))
  try {
    const { docs } = await reachability.read(own)
    return docs.every((invitation) => invitation.get('owner_id') !== ownerId)
  } catch {
    return false
  }
}
