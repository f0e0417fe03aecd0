import { cloudNow } from '../../database/cloud/cloudTime'
import { DocumentType, type PurchasePayment, PurchaseState } from '../../database/tables'
import { hasChangedHands, isAfterToday, PROBLEM_OF_LATER_DAY } from '../../ledger/pickedDay'
import { Card, DateField, Row, Segments, Text, TextField } from '../../ui'
import { isDatedAnew } from './arrival'
import type { StoredCompra } from './compra'
import type { ComprasLogic } from './useComprasLogic'

interface CompraDetailsProps {
  compra: Pick<ComprasLogic, 'date' | 'purchaseStatus' | 'metodoPago' | 'comments' | 'change'>
  /** What the chosen supplier is called. */
  proveedor: string | undefined
  stored?: StoredCompra
  /** Opens the choice of suppliers. */
  onChoose: () => void
}

/** Everything about a purchase but its goods. */
export function CompraDetails({ compra, proveedor, stored, onChoose }: CompraDetailsProps) {
  const { date, purchaseStatus, metodoPago, comments, change } = compra
  const isOfNow =
    !stored || isDatedAnew(stored.loaded.movimiento, { estadoCompra: purchaseStatus, metodoPago })
  const state = { tipoMovimiento: DocumentType.compra, estadoCompra: purchaseStatus, metodoPago }
  const lastDay = hasChangedHands(state) ? cloudNow() : undefined
  return (
    <>
      <Card title="Proveedor" link={{ label: 'Cambiar', onPress: onChoose }}>
        <Row icon="truck-delivery-outline" title={proveedor ?? 'Sin proveedor asignado'} />
      </Card>
      <Text variant="titleMedium" role="heading">
        Datos del Movimiento
      </Text>
      <DateField
        label="Fecha de Compra"
        value={date ?? (isOfNow ? undefined : stored.loaded.movimiento.fecha)}
        onChange={(date) => change({ date })}
        to={lastDay}
        error={
          date !== undefined && lastDay !== undefined && isAfterToday(date) ? PROBLEM_OF_LATER_DAY : null
        }
      />
      <Segments
        label="Estado de Compra"
        tabs={STATES}
        value={purchaseStatus}
        onChange={(purchaseStatus) => change({ purchaseStatus })}
      />
      <Segments
        label="¿Tomar dinero de la Caja?"
        tabs={SOURCES}
        value={metodoPago}
        onChange={(metodoPago) => change({ metodoPago })}
      />
      <TextField
        label="Comentarios / Notas"
        placeholder="Añade detalles o comentarios sobre esta compra..."
        value={comments}
        onChangeText={(comments) => change({ comments })}
        multiline
        numberOfLines={4}
      />
    </>
  )
}

const STATES: { value: PurchaseState; label: string }[] = [
  { value: PurchaseState.cotizacion, label: 'Cotización' },
  { value: PurchaseState.pendiente, label: 'Pendiente' },
  { value: PurchaseState.completado, label: 'Completado' },
]

const SOURCES: { value: PurchasePayment; label: string }[] = [
  { value: 'caja', label: 'Sí (Pagar con Caja)' },
  { value: 'externo', label: 'No (Pago Externo)' },
]
