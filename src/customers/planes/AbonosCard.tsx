import type { Abono } from '../../database/tables'
import { methodName } from '../../ledger/documents/methodName'
import { formatDay } from '../../lib/dates'
import { Amount, Card, type IconName, Row, Rows, Text } from '../../ui'
import { DeleteAbonoButton } from './DeleteAbonoButton'
import { metodosPago } from './metodosPago'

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
          color={abono.monto < 0 ? 'orangeWarning' : 'success'}
          title={
            abono.monto < 0 ? `Devuelto (${methodName(abono.metodoPago)})` : methodName(abono.metodoPago)
          }
          subtitle={formatDay(abono.fecha)}
          right={<Amount value={abono.monto} />}
          actions={canDelete && <DeleteAbonoButton abono={abono} />}
        />
      ))}
    </Rows>
  </Card>
)

const iconOf = ({ metodoPago }: Abono): IconName =>
  metodosPago.find(({ label }) => label.toLowerCase() === metodoPago.toLowerCase())?.icon ?? 'cash'
