import { usePermissions } from '../session/business/permissions'
import { askToSignOut } from '../session/signin/signOut'
import { Screen, SecondAction, space } from '../ui'
import { goBack, navigate } from '../ui/navigation'
import { AccountCard } from './AccountCard'
import { BusinessCard } from './BusinessCard'
import { ImportDataItem } from './ImportTypeModal'
import { SettingsItem, SettingsSection } from './SettingsItem'
import { SystemSection } from './SystemSection'
import { type ImportType, offeredImports, settingsFor } from './settingsPages'

/** The hub of the settings. */
export function ConfiguracionScreen({ imports }: { imports: readonly ImportType[] }) {
  const permissions = usePermissions()
  const sections = settingsFor(permissions)
  const offered = offeredImports(imports, permissions)
  return (
    <Screen title="Configuración" onBack={goBack}>
      <AccountCard />
      <BusinessCard />
      {sections.map(({ title, pages }, index) => (
        <SettingsSection key={title} title={title}>
          {pages.map(({ route, icon, title }) => (
            <SettingsItem key={route} icon={icon} title={title} onPress={() => navigate(route)} />
          ))}
          {index === 0 && offered.length > 0 && <ImportDataItem types={offered} />}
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
