import { Fragment } from 'react'
import { StyleSheet, View } from 'react-native'
import type { OrdenServicio } from '../../database/tables'
import { attempt, Card, Icon, type IconName, radius, Text, Touch, useTheme, useTones } from '../../ui'
import { useSurface } from '../../ui/look/surface'
import { bold } from '../../ui/look/type'
import { isClosed } from '../prioridad'
import { changeEstado, type Fase } from './ordenService'

const STEPS: { estado: Fase | 'entregado'; label: string; icon: IconName }[] = [
  { estado: 'pendiente', label: 'Recibido', icon: 'clock-outline' },
  { estado: 'en_reparacion', label: 'En Proceso', icon: 'tools' },
  { estado: 'listo', label: 'Listo', icon: 'check-circle-outline' },
  { estado: 'entregado', label: 'Entregado', icon: 'check-decagram' },
]

interface FaseCardProps {
  orden: OrdenServicio
  onDeliver: () => void
  /** A delivered device comes back. */
  onReceive: (fase: Fase) => void
  onCancel: () => void
}

/** How far a repair is. A press moves it there, on or back; only handing a device over, or taking it back, asks first. */
export function FaseCard({ orden, onDeliver, onReceive, onCancel }: FaseCardProps) {
  const { id, estado } = orden
  return (
    <Card
      title="Fase Actual del Equipo"
      link={
        isClosed(orden) ? undefined : { label: 'No reparable / Cancelar', color: 'danger', onPress: onCancel }
      }
      padded
    >
      <Steps
        estado={estado}
        onPress={(step) => {
          if (step === estado) return
          if (step === 'entregado') return onDeliver()
          if (estado === 'entregado') return onReceive(step)
          return attempt('No se pudo cambiar la fase de la orden.', () => changeEstado(id, step))
        }}
      />
    </Card>
  )
}

interface StepsProps {
  estado: OrdenServicio['estado']
  onPress: (estado: Fase | 'entregado') => unknown
}

function Steps({ estado, onPress }: StepsProps) {
  const { colors } = useTheme()
  const { primary, success } = useTones()
  const { paper } = useSurface()
  const current = STEPS.findIndex((step) => step.estado === estado)
  const isCancelled = estado === 'cancelado'
  return (
    <View style={[styles.steps, isCancelled && styles.faded]}>
      {STEPS.map((step, index) => {
        const isDone = index < current
        const isCurrent = index === current
        const ink = isCurrent ? 'white' : isDone ? 'success' : 'text'
        return (
          <Fragment key={step.estado}>
            {index > 0 && (
              <View
                style={[styles.line, { backgroundColor: index <= current ? success.ink : colors.border }]}
              />
            )}
            <Touch
              aria-current={isCurrent ? 'step' : undefined}
              disabled={isCancelled}
              onPress={() => onPress(step.estado)}
              style={[
                styles.step,
                {
                  backgroundColor: isCurrent ? primary.solid : paper,
                  borderColor: isCurrent ? primary.solid : isDone ? success.ink : paper,
                },
              ]}
            >
              <Icon name={step.icon} color={ink} />
              <Text
                variant="labelSmall"
                color={ink}
                numberOfLines={2}
                style={[styles.label, isCurrent && bold]}
              >
                {step.label}
              </Text>
            </Touch>
          </Fragment>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  steps: { flexDirection: 'row', alignItems: 'center' },
  faded: { opacity: 0.4 },
  line: { width: 8, height: 2 },
  step: {
    flex: 1,
    height: 68,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    borderWidth: 1,
    borderRadius: radius.field,
  },
  // On the narrowest phones in two lines.
  label: { textAlign: 'center' },
})
