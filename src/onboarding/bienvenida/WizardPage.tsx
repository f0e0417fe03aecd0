import type { ComponentProps } from 'react'
import { Progress, Screen } from '../../ui'
import { TOTAL_STEPS } from './useBienvenidaLogic'

interface WizardPageProps extends ComponentProps<typeof Screen> {
  step: number
}

export function WizardPage({ step, ...props }: WizardPageProps) {
  const title = `Paso ${step} de ${TOTAL_STEPS}`
  return <Screen title={title} top={<Progress value={step / TOTAL_STEPS} label={title} />} {...props} />
}
