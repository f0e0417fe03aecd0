import { chooseDatabase } from '../session/business/checkInvitations'
import {
  type AvailableDatabase,
  useDatabaseSelectionStore,
} from '../session/business/useDatabaseSelectionStore'
import { askToConfirmEmail } from '../session/signin/askToConfirmEmail'
import { Badge, Card, Row, Rows, Sheet } from '../ui'

/** Asks whose business to open. */
export function SelectDatabaseModal() {
  const { availableDatabases, isSelectionModalVisible, hideModal } = useDatabaseSelectionStore()
  return (
    <Sheet
      visible={isSelectionModalVisible}
      onClose={hideModal}
      icon="database-sync-outline"
      title="Base de Datos"
      subtitle="Selecciona la base de datos a consultar"
    >
      <Card>
        <Rows>
          {availableDatabases.map((entry) => (
            // An owner can have invited himself.
            <Choice key={`${entry.ownerId} ${entry.isOwnDatabase}`} entry={entry} />
          ))}
        </Rows>
      </Card>
    </Sheet>
  )
}

function Choice({ entry }: { entry: AvailableDatabase }) {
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
        needsConfirmation
          ? askToConfirmEmail('Este negocio se abre con un correo confirmado.')
          : chooseDatabase(entry)
      }
    />
  )
}
