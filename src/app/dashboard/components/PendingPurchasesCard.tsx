import { PurchaseState } from '../../../database/tables'
import { getTimeAgo } from '../../../lib/dates'
import { useCloudNow } from '../../../session/useCloudNow'
import { Amount, Badge, Card, Row, Rows, Text } from '../../../ui'
import type { PendingPurchase } from '../dashboardQueries'
import type { SeeAll } from '../seeAll'

interface PendingPurchasesCardProps {
  purchases: PendingPurchase[]
  canSeeCosts: boolean
  link: SeeAll
  onOpen: (movimientoId: string) => void
}

const quote = { icon: 'file-document-outline', color: 'primary', label: 'Cotización' } as const
const pending = { icon: 'truck-delivery-outline', color: 'orangeWarning', label: 'Pendiente' } as const

export function PendingPurchasesCard({ purchases, canSeeCosts, link, onOpen }: PendingPurchasesCardProps) {
  const now = useCloudNow()
  return (
    <Card
      title={`Compras pendientes (${purchases.length})`}
      icon="clock-alert-outline"
      iconColor="orangeWarning"
      link={link}
    >
      <Rows>
        {purchases.map(({ id, fecha, costoTotal, estadoCompra, numeroDocumento, proveedorNombre }) => {
          const { icon, color, label } = estadoCompra === PurchaseState.cotizacion ? quote : pending
          return (
            <Row
              key={id}
              icon={icon}
              color={color}
              title={proveedorNombre || 'Proveedor no especificado'}
              badge={<Badge label={label} color={color} />}
              subtitle={`${numeroDocumento ? `Doc: ${numeroDocumento} • ` : ''}${getTimeAgo(fecha, now)}`}
              below={canSeeCosts ? <Amount value={costoTotal} /> : <Text variant="titleMedium">---</Text>}
              onPress={() => onOpen(id)}
            />
          )
        })}
      </Rows>
    </Card>
  )
}
