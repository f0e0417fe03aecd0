import { useEffect } from 'react'
import { BackHandler } from 'react-native'
import { db, useLive } from '../../database'
import { queryEmpresa } from '../../database/records/businessRecords'
import type { Empresa } from '../../database/tables'
import { Allowed } from '../../session/business/Allowed'
import { useAuthStore } from '../../session/business/useAuthStore'
import { Failed, Loading, Screen } from '../../ui'
import { FootActions } from '../FootActions'
import { CategoriasStep } from './CategoriasStep'
import { DireccionStep } from './DireccionStep'
import { EmpresaStep } from './EmpresaStep'
import { ImportStep } from './ImportStep'
import { TiposArticuloStep } from './TiposArticuloStep'
import { handleFinishOnboarding, useBienvenidaLogic } from './useBienvenidaLogic'
import { WizardPage } from './WizardPage'

/** Sets up a new business: the company, its first store, what it sells, and its products. */
export const BienvenidaScreen = () => (
  <Allowed anyOf={['isOwner']} title="Bienvenida">
    <Setup />
  </Allowed>
)

function Setup() {
  const userId = useAuthStore(({ user }) => user?.uid ?? '')
  const { data, error } = useLive(queryEmpresa(db, userId))
  if (data) return <Wizard userId={userId} existingEmpresa={data[0]} />
  return (
    <Screen scroll={false}>
      {error ? (
        <Failed
          title="No se pudieron cargar los datos de tu empresa"
          text={error.message}
          action={{ label: 'Volver', onPress: handleFinishOnboarding }}
        />
      ) : (
        <Loading text="Cargando..." />
      )}
    </Screen>
  )
}

const steps = [EmpresaStep, DireccionStep, CategoriasStep, TiposArticuloStep]

function Wizard({ userId, existingEmpresa }: { userId: string; existingEmpresa?: Empresa }) {
  const logic = useBienvenidaLogic(userId, existingEmpresa)
  const { currentStep, isSaving, handleNext, handleBack } = logic
  const canGoBack = currentStep > 1 && currentStep <= steps.length

  // The back key of the phone leads to the step before, too. Otherwise it would close the wizard.
  useEffect(() => {
    if (!canGoBack) return
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
      handleBack()
      return true
    })
    return () => subscription.remove()
  }, [canGoBack, handleBack])

  const Step = steps[currentStep - 1]
  if (!Step) return <ImportStep step={currentStep} />
  return (
    <WizardPage
      key={currentStep}
      step={currentStep}
      scrollRef={logic.page}
      foot={
        <FootActions
          second={
            canGoBack
              ? { label: 'Anterior', icon: 'arrow-left', onPress: handleBack, disabled: isSaving }
              : undefined
          }
          main={{ label: 'Siguiente', icon: 'arrow-right', onPress: handleNext, busy: isSaving }}
        />
      }
    >
      <Step logic={logic} />
    </WizardPage>
  )
}
