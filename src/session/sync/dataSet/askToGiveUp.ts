import { confirm } from '../../../ui'
import { countChanges } from '../syncProblems'
import { leaveDataSet } from './dataSet'

/**
 * Asks whether the user gives up changes that could not be sent; `deed` is what he loses them by: "cierras sesión". If he
 * does, the records of the open business are gone from this device.
 */
export async function askToGiveUp(unsent: number, deed: string): Promise<boolean> {
  const givesUp = await confirm(
    'Cambios sin enviar',
    `${countChanges(unsent)} de este dispositivo no ${unsent === 1 ? 'ha' : 'han'} llegado a la nube. Si ${deed} ahora, se ${unsent === 1 ? 'perderá' : 'perderán'}.`,
    { action: 'Descartar', harmful: true },
  )
  if (givesUp) await leaveDataSet({ discard: true })
  return givesUp
}
