import { StyleSheet, View } from 'react-native'
import { ActivityIndicator } from 'react-native-paper'
import {
  bold,
  Card,
  Circle,
  Divider,
  Icon,
  Notice,
  Progress,
  Screen,
  SecondAction,
  space,
  Text,
  tabular,
  useTones,
} from '../../ui'
import { useSyncStore } from '../sync/useSyncStore'
import { askToSignOut } from './signOut'

/** Shows the progress of the first synchronisation after a sign-in. */
export function SyncScreen() {
  const progress = useSyncStore((state) => state.syncProgress)
  const message = useSyncStore((state) => state.syncStatusMessage)
  const error = useSyncStore((state) => state.error)
  const problem = error ? `${error} Lo intentamos de nuevo en unos segundos.` : undefined
  return (
    <Screen>
      <View style={styles.centre}>
        <Card style={styles.card}>
          <View style={styles.head}>
            <Circle icon="database-sync" size={72} />
            <Text variant="headlineSmall" role="heading" style={styles.centred}>
              Preparando tu Espacio
            </Text>
            <Text variant="bodyMedium" color="textSecondary" style={styles.centred}>
              Estamos configurando Quimbo por primera vez en este dispositivo
            </Text>
          </View>
          <View style={styles.progress}>
            <Progress value={progress} label="Avance" />
            <View style={styles.line}>
              <Text variant="bodySmall" color="textSecondary" numberOfLines={1} style={styles.grow}>
                {message || 'Sincronizando...'}
              </Text>
              <Text variant="bodySmall" color="primary" style={[bold, tabular]}>
                {Math.round(progress * 100)}%
              </Text>
            </View>
          </View>
          <Divider />
          <Step
            title="Conexión con el servidor"
            state={progress > 0 ? 'done' : 'active'}
            texts={{ done: 'Establecida con éxito', active: 'Buscando servidor...' }}
          />
          <Step
            title="Descargando catálogo y registros"
            state={progress >= 0.8 ? 'done' : progress > 0 ? 'active' : 'waiting'}
            texts={{
              done: 'Datos locales actualizados',
              active: 'Descargando tablas desde Firestore',
              waiting: 'Espera de turno...',
            }}
          />
          <Step
            title="Optimización de inventario"
            state={progress >= 1 ? 'done' : progress >= 0.8 ? 'active' : 'waiting'}
            texts={{
              done: 'Existencias calculadas',
              active: 'Reconstruyendo caché de stock',
              waiting: 'Pendiente de inicio...',
            }}
          />
          {problem && <Notice color="danger">{problem}</Notice>}
          {problem && <SecondAction label="Cerrar Sesión" icon="logout" onPress={askToSignOut} />}
        </Card>
      </View>
    </Screen>
  )
}

const titleColors = { done: 'text', active: 'primary', waiting: 'textSecondary' } as const
type StepState = keyof typeof titleColors

interface StepProps {
  title: string
  state: StepState
  texts: { [State in StepState]?: string }
}

function Step({ title, state, texts }: StepProps) {
  const { primary } = useTones()
  return (
    <View style={styles.step}>
      {state === 'active' ? (
        <ActivityIndicator size={24} color={primary.ink} />
      ) : (
        <Icon
          name={state === 'done' ? 'check-circle' : 'circle-outline'}
          color={state === 'done' ? 'success' : 'textSecondary'}
        />
      )}
      <View style={styles.grow}>
        <Text variant="titleSmall" color={titleColors[state]} style={state === 'active' && bold}>
          {title}
        </Text>
        <Text variant="bodySmall" color="textSecondary">
          {texts[state]}
        </Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  centre: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  card: { width: '100%', maxWidth: 420, padding: space.xl, gap: space.l },
  head: { alignItems: 'center', gap: space.s },
  centred: { textAlign: 'center' },
  progress: { gap: space.s },
  line: { flexDirection: 'row', gap: space.m },
  grow: { flex: 1 },
  step: { flexDirection: 'row', alignItems: 'center', gap: space.m },
})
