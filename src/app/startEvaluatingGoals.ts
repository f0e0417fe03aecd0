import { onWrite } from '../database'
import { abonos, movimientos } from '../database/tables'
import { evaluarMetasDeVenta } from '../goals/milestones'
import { useDatabaseSelectionStore } from '../session/business/useDatabaseSelectionStore'

/**
 * How long after a sale the goals are evaluated, in ms: the next page is drawn first, and all writes of the sale
 * are done.
 */
const PAUSE = 500

/** Evaluates the sales goals after each sale and instalment that is saved on this device, without delaying it. */
export function startEvaluatingGoals(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = onWrite([movimientos, abonos], ({ isFromCloud }) => {
    if (isFromCloud) return
    timer ??= setTimeout(() => {
      timer = undefined
      void evaluarMetasDeVenta(useDatabaseSelectionStore.getState().selectedOwnerId)
    }, PAUSE)
  })
  return () => {
    stop()
    clearTimeout(timer)
  }
}
