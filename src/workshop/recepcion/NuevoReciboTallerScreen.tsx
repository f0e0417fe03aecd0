import { StackActions, useNavigation } from '@react-navigation/native'
import { useRef } from 'react'
import type { ScrollView } from 'react-native'
import { Allowed } from '../../session/business/Allowed'
import {
  attempt,
  FormFieldsProvider,
  MainAction,
  Screen,
  UnreadPage,
  useLeaveGuard,
  useMistakes,
  useOnce,
} from '../../ui'
import { goBack, type ScreenProps } from '../../ui/navigation'
import { PageContext } from '../../ui/pages/InView'
import { ClienteCard } from './ClienteCard'
import { DesbloqueoCard } from './DesbloqueoCard'
import { EquipoCard } from './EquipoCard'
import { MotivoCard } from './MotivoCard'
import { PresupuestoCard } from './PresupuestoCard'
import { RefaccionesCard } from './RefaccionesCard'
import { findMistakes } from './reciboForm'
import { type LoadedRecibo, useLoadedRecibo, useNuevoReciboTallerLogic } from './useNuevoReciboTallerLogic'

/** Receives a device into the workshop, or corrects what was noted about one. */
export function NuevoReciboTallerScreen({ route }: ScreenProps<'NuevoReciboTaller'>) {
  const { ordenId, definesCosto } = route.params ?? {}
  return (
    <Allowed title={titleOf(ordenId)} inStore>
      <Recibo key={ordenId} ordenId={ordenId} definesCosto={definesCosto} />
    </Allowed>
  )
}

const titleOf = (ordenId: string | undefined) =>
  ordenId ? 'Editar Recibo de Taller' : 'Nuevo Recibo de Taller'

function Recibo({ ordenId, definesCosto }: { ordenId?: string; definesCosto?: boolean }) {
  const { data, error, retry } = useLoadedRecibo(ordenId, definesCosto)
  if (data) return <ReciboEditor loaded={data} />
  return (
    <UnreadPage
      title={titleOf(ordenId)}
      missing={data === null && { icon: 'tools', title: 'No se encontró la orden' }}
      error={error}
      onRetry={retry}
    />
  )
}

function ReciboEditor({ loaded }: { loaded: LoadedRecibo }) {
  const logic = useNuevoReciboTallerLogic(loaded)
  const { form, orden, settings, isDirty } = logic
  const navigation = useNavigation()
  const page = useRef<ScrollView>(null)
  const { fields, refuse } = useMistakes(() => findMistakes(form))
  const { allowLeaving, whileSaving } = useLeaveGuard(isDirty, {
    title: 'Cambios sin guardar',
    message: '¿Quieres salir sin guardar este recibo?',
    action: 'Salir sin guardar',
  })
  const [save, isSaving] = useOnce(async () => {
    if (refuse()) return
    let ordenId = ''
    const isSaved = await attempt('Ocurrió un error al guardar el recibo de servicio.', async () => {
      ordenId = await whileSaving(logic.save)
    })
    if (!isSaved) return
    allowLeaving()
    // An edited order was opened from its own page.
    if (orden && navigation.canGoBack()) goBack()
    else navigation.dispatch(StackActions.replace('DetalleOrdenTaller', { ordenId }))
  })
  return (
    <Screen title={titleOf(orden?.id)} subtitle={logic.tiendaNombre} onBack={goBack} scrollRef={page}>
      <PageContext.Provider value={page}>
        <FormFieldsProvider value={fields}>
          <ClienteCard {...logic} />
          <EquipoCard {...logic} />
          {settings.tallerPedirDesbloqueo && <DesbloqueoCard {...logic} />}
          <MotivoCard {...logic} />
          {/* The parts of an order that exists are linked on its own page, as its payments are taken there. */}
          {!orden && <RefaccionesCard {...logic} />}
          <PresupuestoCard {...logic} />
        </FormFieldsProvider>
        <MainAction
          icon="content-save-check"
          label="Guardar y Generar Recibo"
          onPress={save}
          busy={isSaving}
        />
      </PageContext.Provider>
    </Screen>
  )
}
