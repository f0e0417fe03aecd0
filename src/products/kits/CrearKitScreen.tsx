import { useRef } from 'react'
import type { ScrollView } from 'react-native'
import { Allowed } from '../../session/business/Allowed'
import { usePermissions } from '../../session/business/permissions'
import {
  askToRemove,
  attempt,
  FormFieldsProvider,
  IconButton,
  MainAction,
  Screen,
  showAlert,
  UnreadPage,
  useLeaveGuard,
  useMistakes,
  useOnce,
} from '../../ui'
import { goBack, type ScreenProps } from '../../ui/navigation'
import { PageContext } from '../../ui/pages/InView'
import { KitContents } from './components/KitContents'
import { KitDetails } from './components/KitDetails'
import { KitPrices } from './components/KitPrices'
import { findMistakes } from './kitForm'
import { deleteKit, saveKit } from './saveKit'
import { type CrearKitLogic, useCrearKitLogic } from './useCrearKitLogic'

/** Creates a kit, or edits and deletes one: several products that are sold as one. */
export function CrearKitScreen({ route }: ScreenProps<'CrearKit'>) {
  const kitId = route.params?.kitId
  return (
    <Allowed
      anyOf={[kitId ? 'productos_ver' : 'productos_crear']}
      title={titleOf(kitId)}
      icon="package-variant-remove"
      text={kitId ? 'No tienes permisos para ver este kit.' : 'No tienes permiso para crear kits.'}
      inStore
    >
      <Kit key={kitId} kitId={kitId} />
    </Allowed>
  )
}

const titleOf = (kitId: string | undefined) => (kitId ? 'Editar Kit' : 'Nuevo Kit de Productos')

function Kit({ kitId }: { kitId: string | undefined }) {
  const logic = useCrearKitLogic(kitId)
  const { state, error, retry } = logic
  if (state === 'ready') return <KitEditor logic={logic} />
  return (
    <UnreadPage
      title={titleOf(kitId)}
      missing={state === 'missing' && { icon: 'package-variant-remove', title: 'No se encontró el kit' }}
      error={error}
      onRetry={retry}
      loading="Cargando datos del kit..."
    />
  )
}

function KitEditor({ logic }: { logic: CrearKitLogic }) {
  const { id, loaded, form, change, isDirty, costoTotal } = logic
  const { productos_crear, productos_editar, productos_eliminar } = usePermissions()
  const page = useRef<ScrollView>(null)
  const { fields, refuse } = useMistakes(() => findMistakes(form, loaded?.form))
  const { allowLeaving, whileSaving } = useLeaveGuard(isDirty, {
    title: 'Cambios sin guardar',
    message: '¿Quieres salir sin guardar este kit?',
    action: 'Salir sin guardar',
  })
  const leave = () => {
    allowLeaving()
    goBack()
  }
  const [save, isSaving] = useOnce(async () => {
    if (refuse()) return
    const saveForm = () => whileSaving(() => saveKit({ id, loaded, form }))
    if (!(await attempt('No se pudo guardar el kit.', saveForm))) return
    await showAlert('Éxito', 'Kit guardado correctamente.', [{ label: 'Aceptar' }])
    leave()
  })
  const [remove, isRemoving] = useOnce(async () => {
    const removal = {
      title: 'Eliminar Kit',
      question:
        '¿Estás seguro de que deseas eliminar este kit? Los productos componentes no se verán afectados.',
      failure: 'No se pudo eliminar el kit.',
    }
    if (await askToRemove(removal, () => deleteKit(id))) leave()
  })
  const canSave = loaded ? productos_editar : productos_crear
  const isBusy = isSaving || isRemoving
  const readOnly = !canSave || isBusy
  return (
    <Screen
      title={titleOf(loaded?.kit.id)}
      onBack={goBack}
      scrollRef={page}
      right={
        loaded &&
        productos_eliminar && (
          <IconButton
            icon="trash-can-outline"
            label="Eliminar"
            color="danger"
            onPress={remove}
            disabled={isBusy}
          />
        )
      }
      foot={
        canSave && <MainAction icon="check" label="Guardar Kit de Productos" onPress={save} busy={isBusy} />
      }
    >
      <PageContext.Provider value={page}>
        <FormFieldsProvider value={fields}>
          <KitDetails form={form} change={change} readOnly={readOnly} />
          <KitContents logic={logic} readOnly={readOnly} />
          <KitPrices
            precio={form.precio}
            onChange={(precio) => change({ precio })}
            cost={costoTotal}
            readOnly={readOnly}
          />
        </FormFieldsProvider>
      </PageContext.Provider>
    </Screen>
  )
}
