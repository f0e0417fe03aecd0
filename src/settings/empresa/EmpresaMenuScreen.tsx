import { Card, Row, Rows, Screen, Text } from '../../ui'
import { goBack, navigate } from '../../ui/navigation'

const PAGES = [
  {
    route: 'EmpresaDatos',
    icon: 'domain',
    title: 'Datos de la empresa',
    text: 'Nombre comercial, logo, giro del negocio, datos de contacto, dirección y régimen fiscal.',
  },
  {
    route: 'ConfiguracionTaller',
    icon: 'tools',
    title: 'Talleres',
    text: 'Activa el módulo de recolección de equipos, patrones de desbloqueo, garantías y políticas.',
  },
] as const

export function EmpresaMenuScreen() {
  return (
    <Screen title="Empresa" onBack={goBack}>
      <Text color="textSecondary">
        Administra la información de tu negocio y la configuración de tus módulos operativos.
      </Text>
      <Card>
        <Rows>
          {PAGES.map(({ route, icon, title, text }) => (
            <Row
              key={route}
              icon={icon}
              title={title}
              subtitle={text}
              chevron
              onPress={() => navigate(route)}
            />
          ))}
        </Rows>
      </Card>
    </Screen>
  )
}
