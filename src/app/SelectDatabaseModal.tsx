import { chooseDatabase } from '../session/business/checkInvitations'
import {
  type AvailableDatabase,
  useDatabaseSelectionStore,
} from '../session/business/useDatabaseSelectionStore'
import { Badge, Card, Row, Rows, Sheet } from '../ui'
import { askToConfirmEmail } from './askToConfirmEmail'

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
  return (
    <Row
      icon={isOwnDatabase ? 'account-tie-outline' : 'storefront-outline'}
      title={isOwnDatabase ? ownerEmail : businessName || ownerEmail}
      subtitle={isOwnDatabase ? 'Base de Datos Personal' : 'Base de Datos Compartida'}
      below={needsConfirmation && <Badge label="Sin confirmar" icon="email-alert" color="orangeWarning" />}
      chevron={!needsConfirmation}
      onPress={() => (needsConfirmation ? askToConfirmEmail() : chooseDatabase(entry))}
    />
  )
}
