import { onWrite } from '../database'
import { abonos, movimientos } from '../database/tables'
import { evaluarMetasDeVenta } from '../goals/milestones'
import { useDatabaseSelectionStore } from '../session/business/useDatabaseSelectionStore'

/** The next page comes first, and a sale may be several writes. */
const PAUSE = 500

/** Whoever sells sees to it that the business hears which goals were reached. The sale itself waits for nothing. */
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
