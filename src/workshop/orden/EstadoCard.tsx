import type { OrdenServicio } from '../../database/tables'
import { readNota } from '../../ledger/repairs/cancellationNote'
import { formatDateTimeShort } from '../../lib/dates'
import { useCloudNow } from '../../session/useCloudNow'
import { type ColorName, type IconName, Notice, Strong, Text } from '../../ui'
import { navigate } from '../../ui/navigation'
import { getPrioridadOrden, isClosed } from '../prioridad'

interface EstadoProps {
  orden: OrdenServicio
  onReprogramar: () => void
}

/** The notices on top of an order's page: that it was cancelled, how urgent it is, that it has no price yet. */
export function EstadoCard({ orden, onReprogramar }: EstadoProps) {
  const { id: ordenId, estado, fechaPrometida, costoReparacion } = orden
  const now = useCloudNow()
  if (estado === 'cancelado') {
    const { motivo } = readNota(orden)
    return (
      <TitledNotice
        color="danger"
        icon="close-circle-outline"
        title="Orden Cancelada / Devuelta"
        text={`${motivo && `Motivo: ${motivo}\n`}Esta orden fue cancelada o devuelta, y no generará cargos pendientes ni garantía activa.`}
      />
    )
  }
  if (isClosed(orden)) return null
  const { badgeLabel, color, icon } = getPrioridadOrden(orden, now)
  return (
    <>
      <TitledNotice
        color={color}
        icon={icon}
        title={badgeLabel}
        text={
          fechaPrometida
            ? `Compromiso: ${formatDateTimeShort(fechaPrometida)}`
            : 'Sin fecha acordada con el cliente'
        }
        action={{ label: 'Reprogramar', onPress: onReprogramar }}
      />
      {costoReparacion === 0 && (
        <TitledNotice
          color="blueVibrant"
          icon="magnify-scan"
          title="Equipo en Revisión / Sin Presupuesto"
          text="Costo pendiente de acordar con el cliente."
          action={{
            label: 'Definir Costo',
            onPress: () => navigate('NuevoReciboTaller', { ordenId, definesCosto: true }),
          }}
        />
      )}
    </>
  )
}

interface TitledNoticeProps {
  color: ColorName
  icon: IconName
  title: string
  text: string
  action?: { label: string; onPress: () => void }
}

const TitledNotice = ({ title, text, color, ...notice }: TitledNoticeProps) => (
  <Notice color={color} {...notice}>
    <Strong>{title}</Strong>
    {'\n'}
    <Text variant="bodySmall" color={color}>
      {text}
    </Text>
  </Notice>
)
