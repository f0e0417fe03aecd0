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
  const owners = availableDatabases
    .filter(({ ownerId }) => ownerId !== uid && !seenInvitations[uid]?.includes(ownerId))
    .map(({ ownerEmail }) => ownerEmail)
    // On a slow line the addresses come later.
    .filter((address) => address.includes('@'))
  if (!owners.length) return null
  return (
    <Notice icon="storefront-outline" busy={isLooking} action={{ label: 'Ver', onPress: choose }}>
      {`${enumerate(owners)} ${owners.length === 1 ? 'te invitó' : 'te invitaron'} a su negocio`}
    </Notice>
  )
}
