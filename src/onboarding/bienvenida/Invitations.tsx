import { useEffect } from 'react'
import { AppState } from 'react-native'
import { findInvitations } from '../../session/business/checkInvitations'
import { explainStaying, switchBusiness } from '../../session/business/chooseOtherBusiness'
import { useAuthStore } from '../../session/business/useAuthStore'
import {
  type AvailableDatabase,
  useDatabaseSelectionStore,
} from '../../session/business/useDatabaseSelectionStore'
import { askToConfirmEmail } from '../../session/signin/askToConfirmEmail'
import { Card, Row, Rows } from '../../ui'

/**
 * Businesses whose owners have invited the user since he registered. Without them he would set up a shop of his own, and sell
 * in one that nobody else sees.
 */
export function Invitations() {
  const uid = useAuthStore((state) => state.user?.uid)
  const databases = useDatabaseSelectionStore((state) => state.availableDatabases)
  const invitations = databases.filter(({ isOwnDatabase }) => !isOwnDatabase)
  useEffect(() => {
    if (!uid) return
    void findInvitations()
    // The owner may invite him while this page waits for his answers, and tell him in a message.
    const listener = AppState.addEventListener('change', (state) => {
      if (state === 'active') void findInvitations()
    })
    return () => listener.remove()
  }, [uid])
  if (!invitations.length) return null
  return (
    <Card>
      <Rows>
        {invitations.map((invitation) => (
          <Row
            key={invitation.ownerId}
            icon="storefront-outline"
            title={`${invitation.businessName} te invitó`}
            subtitle={subtitleOf(invitation)}
            chevron
            onPress={() => openInvitation(invitation)}
          />
        ))}
      </Rows>
    </Card>
  )
}

async function openInvitation(chosen: AvailableDatabase) {
  if (!chosen.needsConfirmation) return switchBusiness(chosen)
  if (!(await askToConfirmEmail('Este negocio se abre con un correo confirmado.'))) return
  // The list was read anew with that. An invitation that was withdrawn meanwhile is gone.
  const { availableDatabases } = useDatabaseSelectionStore.getState()
  const listed = availableDatabases.find(
    ({ ownerId, isOwnDatabase }) => !isOwnDatabase && ownerId === chosen.ownerId,
  )
  if (listed?.needsConfirmation) return explainStaying('No pudimos abrir el otro negocio.')
  if (listed) await switchBusiness(listed)
}

/** Names the owner by his address: anybody can invite anybody, and call his business as he likes. */
const subtitleOf = ({ businessName, ownerEmail }: AvailableDatabase) =>
  businessName === ownerEmail
    ? 'Toca para trabajar ahí.'
    : `Propietario: ${ownerEmail}. Toca para trabajar ahí.`
