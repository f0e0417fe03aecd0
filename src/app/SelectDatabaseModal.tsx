import { useEffect, useRef } from 'react'
import { switchBusiness } from '../session/business/chooseOtherBusiness'
import { useAuthStore } from '../session/business/useAuthStore'
import {
  type AvailableDatabase,
  useDatabaseSelectionStore,
} from '../session/business/useDatabaseSelectionStore'
import { askToConfirmEmail } from '../session/signin/askToConfirmEmail'
import { Badge, Card, Row, Rows, Sheet, useOnce } from '../ui'

/** Asks whose business to open. */
export function SelectDatabaseModal() {
  const uid = useAuthStore(({ user }) => user?.uid)
  const { availableDatabases, isSelectionModalVisible, hideModal, markInvitationsAsSeen } =
    useDatabaseSelectionStore()
  useEffect(() => {
    if (isSelectionModalVisible && uid && availableDatabases.length) markInvitationsAsSeen(uid)
  }, [isSelectionModalVisible, uid, availableDatabases, markInvitationsAsSeen])
  const chosen = useRef<AvailableDatabase>(undefined)
  const [open, isOpening] = useOnce(async () => chosen.current && switchBusiness(chosen.current))
  return (
    <Sheet
      visible={isSelectionModalVisible}
      onClose={hideModal}
      icon="database-sync-outline"
      title="Base de Datos"
      subtitle={isOpening ? 'Abriendo…' : 'Selecciona la base de datos a consultar'}
      busy={isOpening}
    >
      <Card>
        <Rows>
          {availableDatabases.map((entry) => (
            // An owner can have invited himself.
            <Choice
              key={`${entry.ownerId} ${entry.isOwnDatabase}`}
              entry={entry}
              onOpen={() => {
                chosen.current = entry
                open()
              }}
            />
          ))}
        </Rows>
      </Card>
    </Sheet>
  )
}

function Choice({ entry, onOpen }: { entry: AvailableDatabase; onOpen: () => void }) {
  const { ownerEmail, businessName, isOwnDatabase, needsConfirmation } = entry
  const title = isOwnDatabase ? ownerEmail : businessName || ownerEmail
  // Anybody can invite anybody, and call his business as he likes.
  const owner = title === ownerEmail ? '' : `\nPropietario: ${ownerEmail}`
  return (
    <Row
      icon={isOwnDatabase ? 'account-tie-outline' : 'storefront-outline'}
      title={title}
      subtitle={isOwnDatabase ? 'Base de Datos Personal' : `Base de Datos Compartida${owner}`}
      below={needsConfirmation && <Badge label="Sin confirmar" icon="email-alert" color="orangeWarning" />}
      chevron={!needsConfirmation}
      onPress={() =>
        needsConfirmation ? askToConfirmEmail('Este negocio se abre con un correo confirmado.') : onOpen()
      }
    />
  )
}
