import { enumerate } from '../../../lib/text'
import { chooseOtherBusiness } from '../../../session/business/chooseOtherBusiness'
import { useAuthStore } from '../../../session/business/useAuthStore'
import { useDatabaseSelectionStore } from '../../../session/business/useDatabaseSelectionStore'
import { Notice, useOnce } from '../../../ui'

/**
 * Names who has invited the owner of a business to another one, until she has seen it among those that she may open. Else two
 * people might sell in two shops of the same name.
 */
export function InvitationsNotice() {
  const uid = useAuthStore(({ user }) => user?.uid ?? '')
  const { availableDatabases, seenInvitations } = useDatabaseSelectionStore()
  const [choose, isLooking] = useOnce(chooseOtherBusiness)
  const invitations = availableDatabases.filter(
    ({ ownerId }) => ownerId !== uid && !seenInvitations[uid]?.includes(ownerId),
  )
  if (!invitations.length) return null
  // On a slow line the addresses come later, and some owners have confirmed none.
  const known = invitations.map(({ ownerEmail }) => ownerEmail).filter((address) => address.includes('@'))
  const isAllKnown = known.length === invitations.length
  const owners = isAllKnown ? known : [...known, known.length ? 'alguien más' : 'Alguien']
  return (
    <Notice icon="storefront-outline" busy={isLooking} action={{ label: 'Ver', onPress: choose }}>
      {`${enumerate(owners)} ${owners.length === 1 ? 'te invitó' : 'te invitaron'} a su negocio`}
    </Notice>
  )
}
