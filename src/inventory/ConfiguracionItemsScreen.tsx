import {
  Card,
  type IconName,
  MainAction,
  NumberField,
  Row,
  Rows,
  Screen,
  Section,
  space,
  Text,
  Unread,
} from '../ui'
import { goBack, navigate } from '../ui/navigation'
import { useConfiguracionItemsLogic } from './useConfiguracionItemsLogic'

interface Attribute {
  route:
    | 'AdministrarCategoriasModal'
    | 'AdministrarTiposArticuloModal'
    | 'AdministrarMarcasModal'
    | 'AdministrarUbicaciones'
  title: string
  description: string
  icon: IconName
}

const ATTRIBUTES: Attribute[] = [
  {
    route: 'AdministrarCategoriasModal',
    title: 'Categorías',
    description: 'Administra las categorías de productos.',
    icon: 'folder-outline',
  },
  {
    route: 'AdministrarTiposArticuloModal',
    title: 'Subcategorías',
    description: 'Define las subcategorías y a qué categorías pertenecen.',
    icon: 'tag-outline',
  },
  {
    route: 'AdministrarMarcasModal',
    title: 'Marcas',
    description: 'Gestiona las marcas y sus categorías asociadas.',
    icon: 'bookmark-outline',
  },
  {
    route: 'AdministrarUbicaciones',
    title: 'Ubicaciones',
    description: 'Organiza dónde están guardados tus productos (estanterías, secciones).',
    icon: 'map-marker-outline',
  },
]

/** What sorts the catalogue, and from which stock on a product runs low. */
export function ConfiguracionItemsScreen() {
  const { isBookshop, ...minimum } = useConfiguracionItemsLogic()
  return (
    <Screen title="Configuración de Items" onBack={goBack}>
      <Section>ATRIBUTOS DE ARTÍCULOS</Section>
      <Card>
        <Rows>
          {ATTRIBUTES.filter(({ route }) => route !== 'AdministrarMarcasModal' || !isBookshop).map(
            ({ route, title, description, icon }) => (
              <Row
                key={route}
                icon={icon}
                title={title}
                subtitle={description}
                chevron
                onPress={() => navigate(route)}
              />
            ),
          )}
        </Rows>
      </Card>
      <Section>CONFIGURACIONES GLOBALES</Section>
      <MinimumStock {...minimum} />
    </Screen>
  )
}

function MinimumStock({
  unread,
  minimum,
  setMinimum,
  save,
  isSaving,
}: Omit<ReturnType<typeof useConfiguracionItemsLogic>, 'isBookshop'>) {
  return (
    <Card padded style={{ gap: space.m }}>
      {unread ? (
        <Unread error={unread.error} onRetry={unread.retry} />
      ) : (
        <>
          <Text variant="titleMedium">Stock Mínimo General</Text>
          <Text variant="bodySmall" color="textSecondary">
            Define el stock mínimo predeterminado para alertar sobre productos bajos de stock (si no se
            especifica uno individual).
          </Text>
          <NumberField
            whole
            aria-label="Stock Mínimo General"
            placeholder="10"
            error={
              Number.isNaN(minimum) ? 'Por favor, ingresa un número válido mayor o igual a 0.' : undefined
            }
            value={minimum}
            onChange={setMinimum}
          />
          <MainAction
            label="Guardar"
            onPress={save}
            busy={isSaving}
            disabled={minimum === undefined || Number.isNaN(minimum)}
          />
        </>
      )}
    </Card>
  )
}
