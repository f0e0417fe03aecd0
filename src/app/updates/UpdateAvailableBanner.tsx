import { StyleSheet, View } from 'react-native'
import {
  Card,
  Icon,
  type IconName,
  MainAction,
  Row,
  radius,
  SecondAction,
  Sheet,
  space,
  Text,
  useTones,
} from '../../ui'

interface UpdateAvailableBannerProps {
  visible: boolean
  onDismiss: () => void
  onUpdate: () => void
  updateMessage: string | null
}

const highlights: [icon: IconName, text: string][] = [
  ['lightning-bolt', 'Carga más rápida e instalación al instante'],
  ['shield-check', 'Sincronización en la nube optimizada'],
  ['creation', 'Nuevas correcciones y funciones estables'],
]

/** Offers to restart with a script that is already downloaded. */
export function UpdateAvailableBanner(props: UpdateAvailableBannerProps) {
  const { visible, onDismiss, onUpdate, updateMessage } = props
  const { primary } = useTones()
  return (
    <Sheet
      visible={visible}
      onClose={onDismiss}
      icon="rocket-launch"
      title="¡Nueva Actualización Disponible!"
      action={
        <View style={styles.actions}>
          <MainAction label="Actualizar Ahora" icon="autorenew" onPress={onUpdate} />
          <SecondAction label="Más Tarde" onPress={onDismiss} />
        </View>
      }
    >
      <Text color="textSecondary">
        {updateMessage
          ? 'Se ha descargado una nueva versión lista para instalar:'
          : 'Una versión mejorada de Quimbo está lista para instalar. Aplícala ahora para disfrutar de mayor velocidad y estabilidad.'}
      </Text>
      {updateMessage ? (
        <View style={[styles.news, { backgroundColor: primary.fill }]}>
          <View style={styles.heading}>
            <Icon name="bullhorn" size={20} color="primary" />
            <Text variant="titleMedium" color="primary" role="heading">
              Novedades de esta versión
            </Text>
          </View>
          <Text>{updateMessage}</Text>
        </View>
      ) : (
        <Card>
          {highlights.map(([icon, text]) => (
            <Row key={icon} icon={icon} title={text} />
          ))}
        </Card>
      )}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  actions: { gap: space.m },
  news: { gap: space.s, padding: space.l, borderRadius: radius.card },
  heading: { flexDirection: 'row', alignItems: 'center', gap: space.s },
})
