import { FormSheet } from '../../ui'
import type { ScreenProps } from '../../ui/navigation'
import { TiendaFields } from './TiendaFields'
import { useTiendaForm } from './useTiendaForm'

/** Creates a store, or edits the one with the id in the parameters. */
export function AddTiendaModal({ route }: ScreenProps<'AddTiendaModal'>) {
  const tiendaId = route.params?.tiendaId
  const { form, fields, change } = useTiendaForm(tiendaId)
  return (
    <FormSheet
      form={form}
      icon={tiendaId ? 'store-cog-outline' : 'store-plus-outline'}
      title={tiendaId ? 'Editar Sucursal' : 'Nueva Sucursal'}
      subtitle={tiendaId ? 'Actualiza los datos del punto de venta' : 'Ingresa la información para registrar'}
      action={tiendaId ? 'Guardar Cambios' : 'Guardar Sucursal'}
      missing={{ title: 'No se encontró la sucursal', icon: 'store-off-outline' }}
    >
      <TiendaFields details={fields} onChange={change} autoFocus={!tiendaId} />
    </FormSheet>
  )
}
