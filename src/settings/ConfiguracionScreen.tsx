import { usePermissions } from '../session/business/permissions'
import { askToSignOut } from '../session/signin/signOut'
import { Screen, SecondAction, space } from '../ui'
import { goBack, navigate, useKnownRoutes } from '../ui/navigation'
import { AccountCard } from './AccountCard'
import { SettingsItem, SettingsSection } from './SettingsItem'
import { SystemSection } from './SystemSection'
import { settingsFor } from './settingsPages'

/** The hub of the settings. */
export function ConfiguracionScreen() {
  const { isOwner } = usePermissions()
  const sections = settingsFor(isOwner, useKnownRoutes())
  return (
    <Screen title="Configuración" onBack={goBack}>
      <AccountCard />
      {sections.map(({ title, pages }) => (
        <SettingsSection key={title} title={title}>
          {pages.map(({ route, icon, title }) => (
            <SettingsItem key={route} icon={icon} title={title} onPress={() => navigate(route)} />
          ))}
        </SettingsSection>
      ))}
      <SystemSection />
      <SecondAction
        label="Cerrar Sesión"
        icon="logout"
        color="danger"
        onPress={askToSignOut}
        style={{ marginTop: space.m }}
      />
    </Screen>
  )
}
