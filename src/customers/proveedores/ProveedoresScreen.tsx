import { Allowed } from '../../session/business/Allowed'
import { usePermissions } from '../../session/business/permissions'
import { EditableRow, ListScreen, RoundButton } from '../../ui'
import { goBack, navigate, openMenu } from '../../ui/navigation'
import { describeContact } from '../describeContact'
import { useProveedoresLogic } from './useProveedoresLogic'

interface Frame {
  title: string
  onBack?: () => void
  onMenu?: () => void
}

/** The suppliers as a page of the menu. */
export const ProveedoresScreen = () => <Guarded title="Proveedores" onMenu={openMenu} />

/** The suppliers as a page with a way back, opened from another page. */
export const AdministrarProveedoresScreen = () => <Guarded title="Administrar Proveedores" onBack={goBack} />

const Guarded = (frame: Frame) => (
  <Allowed
    anyOf={['proveedores_ver']}
    title={frame.title}
    text="No tienes permisos suficientes en tu perfil para ver a los proveedores."
  >
    <Proveedores {...frame} />
  </Allowed>
)

function Proveedores(frame: Frame) {
  const { proveedores, shown, search, setSearch } = useProveedoresLogic()
  const { proveedores_crear, proveedores_editar } = usePermissions()
  return (
    <ListScreen
      {...frame}
      search={{ value: search, onChangeText: setSearch, placeholder: 'Buscar proveedores' }}
      read={proveedores}
      items={shown}
      empty={{
        icon: 'truck-delivery-outline',
        title: 'No hay proveedores',
        text: search
          ? 'No se encontraron proveedores con ese nombre.'
          : 'Toca el botón "+" para agregar tu primer proveedor.',
      }}
      floating={
        proveedores_crear && (
          <RoundButton label="Nuevo Proveedor" onPress={() => navigate('AddProveedorModal')} />
        )
      }
      renderItem={(proveedor) => (
        <EditableRow
          icon="domain"
          title={proveedor.nombre}
          subtitle={describeContact(proveedor)}
          onEdit={
            proveedores_editar
              ? () => navigate('AddProveedorModal', { proveedorId: proveedor.id })
              : undefined
          }
        />
      )}
    />
  )
}
