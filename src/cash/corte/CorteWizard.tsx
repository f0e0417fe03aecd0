import { StyleSheet, View } from 'react-native'
import { MainAction, Progress, SecondAction, Sheet, space } from '../../ui'
import { useSheet } from '../../ui/navigation'
import { ConfirmStep } from './ConfirmStep'
import { CountStep } from './CountStep'
import { useCorteWizard } from './useCorteWizard'
import { WithdrawStep } from './WithdrawStep'

interface CorteWizardProps {
  /** The expected cash in the first step; it follows sales made while somebody counts. */
  efectivoEsperado: number
  onClosed: () => void
}

/** Counts the cash, takes some of it out, and closes the shift. */
export function CorteWizard({ efectivoEsperado, onClosed }: CorteWizardProps) {
  const { sheet, close } = useSheet(onClosed)
  const wizard = useCorteWizard(close)
  const { step, arqueo, isBusy } = wizard
  const esperado = arqueo?.esperadoEfectivo ?? efectivoEsperado
  return (
    <Sheet
      {...sheet}
      busy={isBusy}
      dirty={wizard.contado !== undefined}
      title={`Arqueo de Caja - Paso ${step} de 3`}
      action={
        <View style={styles.buttons}>
          <SecondAction
            label={step === 1 ? 'Cancelar' : 'Atrás'}
            onPress={step === 1 ? close : wizard.handlePrevStep}
            disabled={isBusy}
            style={[styles.button, styles.back]}
          />
          <MainAction
            label={step === 3 ? 'Finalizar Corte' : 'Siguiente'}
            onPress={wizard.next}
            busy={isBusy}
            style={styles.button}
          />
        </View>
      }
    >
      <Progress value={step / 3} label={`Paso ${step} de 3`} />
      {step === 1 && (
        <CountStep esperado={efectivoEsperado} value={wizard.contado} onChange={wizard.setContado} />
      )}
      {step === 2 && (
        <WithdrawStep contado={wizard.contado!} value={wizard.retirado} onChange={wizard.setRetirado} />
      )}
      {step === 3 && (
        <ConfirmStep esperado={esperado} conteo={wizard.conteo} onChangeComentarios={wizard.setComentarios} />
      )}
    </Sheet>
  )
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: space.m },
  button: { flex: 1 },
  back: { minHeight: 56 },
})
