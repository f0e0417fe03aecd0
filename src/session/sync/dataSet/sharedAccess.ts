import { collection, query, where } from 'firebase/firestore'
import { normalizeEmail } from '../../business/localUser'
import { type Device, thisDevice } from '../device'

/**
 * Whether the owner has withdrawn the invitation of an address. That the cloud refuses the records isn't proof of it: that
 * may also be a mistake in its access rules.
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
