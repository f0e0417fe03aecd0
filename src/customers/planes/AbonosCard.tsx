import type { Abono } from '../../database/tables'
import { methodName } from '../../ledger/documents/methodName'
import { formatDay } from '../../lib/dates'
import { plainMoney } from '../../lib/money'
import { Amount, askToRemove, Card, IconButton, type IconName, Row, Rows, Text } from '../../ui'
import { metodosPago } from './metodosPago'
import { removeAbono } from './planesService'

interface AbonosCardProps {
  abonos: Abono[]
  canDelete: boolean
}

export const AbonosCard = ({ abonos, canDelete }: AbonosCardProps) => (
  <Card title="Historial de Abonos" padded={!abonos.length}>
    {!abonos.length && <Text color="textSecondary">No hay abonos registrados.</Text>}
    <Rows>
      {abonos.map((abono) => (
        <Row
          key={abono.id}
          icon={iconOf(abono)}
          color="success"
          title={methodName(abono.metodoPago)}
          subtitle={formatDay(abono.fecha)}
          right={<Amount value={abono.monto} />}
          actions={
            canDelete && (
              <IconButton
                icon="trash-can-outline"
                color="danger"
                label={`Eliminar abono de ${plainMoney(abono.monto)}`}
                onPress={() => askToDelete(abono)}
              />
            )
          }
        />
      ))}
    </Rows>
  </Card>
)

const iconOf = ({ metodoPago }: Abono): IconName =>
  metodosPago.find(({ label }) => label.toLowerCase() === metodoPago.toLowerCase())?.icon ?? 'cash'

const askToDelete = (abono: Abono) =>
  askToRemove(
    {
      title: 'Eliminar Abono',
      question: '¿Estás seguro de que quieres eliminar este abono?',
      failure: 'No se pudo eliminar el abono.',
    },
    () => removeAbono(abono),
  )
