import { Failed, Loading, MainAction, Sheet } from '../../ui'
import type { ScreenProps } from '../../ui/navigation'
import { TiendaFields } from './TiendaFields'
import { useTiendaForm } from './useTiendaForm'

/** Creates a store, or edits the one with the id in the parameters. */
export function AddTiendaModal({ route }: ScreenProps<'AddTiendaModal'>) {
  const tiendaId = route.params?.tiendaId
  const form = useTiendaForm(tiendaId)
  return (
    <Sheet
      {...form.sheet}
      icon={tiendaId ? 'store-cog-outline' : 'store-plus-outline'}
      title={tiendaId ? 'Editar Sucursal' : 'Nueva Sucursal'}
      subtitle={tiendaId ? 'Actualiza los datos del punto de venta' : 'Ingresa la información para registrar'}
      action={
        form.state !== 'missing' && (
          <MainAction
            icon="check"
            label={tiendaId ? 'Guardar Cambios' : 'Guardar Sucursal'}
            onPress={form.save}
            busy={form.isSaving}
            disabled={!form.canSave}
          />
        )
      }
    >
      {form.state === 'loading' && <Loading />}
      {form.state === 'missing' && (
        <Failed
          icon="store-off-outline"
          title="No se encontró la sucursal"
          text="Es posible que se haya eliminado en otro dispositivo."
          action={{ label: 'Cerrar', onPress: form.close }}
        />
      )}
      {form.state === 'ready' && (
        <TiendaFields details={form.details} onChange={form.change} autoFocus={!tiendaId} />
      )}
    </Sheet>
  )
}
