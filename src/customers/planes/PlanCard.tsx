import { balanceOf, type PlanRecords } from '../../ledger/plans/paymentPlan'
import { formatDay } from '../../lib/dates'
import { Amount, type ColorName, DocumentCard, Row } from '../../ui'
import { navigate } from '../../ui/navigation'

export const DELETED_CLIENTE = 'Cliente eliminado'

/** The colour of a plan's state. */
export const planColors = {
  Pendiente: 'orangeWarning',
  Pagado: 'success',
  Cancelado: 'danger',
} satisfies Record<string, ColorName>

interface PlanCardProps {
  /** A row of `queryPlans`. */
  plan: PlanRecords & { id: string; fecha: number; cliente: string | null; equipo?: string | null }
  /** The name of its store, where the list has plans of several. */
  tienda?: string
}

/** A payment plan in a list: what is owed on an open one, and what the others came to. */
export function PlanCard({ plan, tienda }: PlanCardProps) {
  const { owed, estado, isOpen } = balanceOf(plan)
  const color = planColors[estado]
  const isCredit = plan.metodoPago === 'credito'
  return (
    <DocumentCard
      color={color}
      band={{ color, label: isCredit ? 'Crédito' : 'Apartado', note: estado }}
      onPress={() => navigate('PlanesDePagoDetalle', { movimientoId: plan.id })}
    >
      <Row
        icon={isCredit ? 'calendar-clock' : 'package-variant'}
        color={color}
        title={plan.cliente ?? DELETED_CLIENTE}
        subtitle={[`Venta del ${formatDay(plan.fecha)}`, plan.equipo, tienda].filter(Boolean).join(' · ')}
        right={<Amount value={isOpen ? owed : plan.total} />}
      />
    </DocumentCard>
  )
}
