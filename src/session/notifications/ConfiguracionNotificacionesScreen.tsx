import { StyleSheet, View } from 'react-native'
import { bold, Card, Icon, Notice, Rows, Screen, Section, SwitchRow, space, Text, Touch } from '../../ui'
import { goBack, navigate } from '../../ui/navigation'
import { useAuthStore } from '../business/useAuthStore'
import { askToConfirmEmail } from '../signin/askToConfirmEmail'
import { ALERT_SECTIONS } from './alertSections'
import { setterOf, useNotificationsStore } from './useNotificationsStore'

/** Which notices this device raises. Each switch takes effect at once. */
export function ConfiguracionNotificacionesScreen() {
  const store = useNotificationsStore()
  const isUnconfirmed = useAuthStore(({ user }) => user?.emailVerified === false)
  return (
    <Screen title="Notificaciones" onBack={goBack}>
      {isUnconfirmed && (
        <View style={styles.notice}>
          <Notice
            color="orangeWarning"
            icon="email-alert"
            action={{
              label: 'Confirmar',
              onPress: () =>
                askToConfirmEmail('Los avisos de otros dispositivos llegan solo a correos confirmados.'),
            }}
          >
            Tu correo no está confirmado: solo recibes los avisos de este dispositivo.
          </Notice>
        </View>
      )}
      {ALERT_SECTIONS.map(({ title, kinds }) => (
        <View key={title} style={styles.section}>
          <Section>{title}</Section>
          <Card>
            <Rows>
              {kinds.map(({ name, ...texts }) => (
                <View key={name}>
                  <SwitchRow {...texts} value={store[name]} onValueChange={store[setterOf(name)]} />
                  {name === 'metasVentasAlertEnabled' && <GoalsLink />}
                </View>
              ))}
            </Rows>
          </Card>
        </View>
      ))}
    </Screen>
  )
}

function GoalsLink() {
  return (
    <Touch onPress={() => navigate('MetasVentas')} style={styles.link}>
      <Text variant="labelMedium" color="primary" style={bold}>
        Configurar Metas y Objetivos
      </Text>
      <Icon name="arrow-right" size={18} color="primary" />
    </Touch>
  )
}

const styles = StyleSheet.create({
  notice: { marginBottom: space.m },
  section: { gap: space.s, marginBottom: space.m },
  // Close below the words of its switch.
  link: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    minHeight: 44,
    marginTop: -space.m,
    marginLeft: 68,
  },
})
