import { useCallback, useEffect, useRef, useState } from 'react'
import { startTellingOfClosedShifts } from '../cash/tellOfClosedShifts'
import { type DatabaseError, damageOf, initializeDatabase } from '../database'
import { ejecutarMigracionUbicacionesV2, fixChildProductPhotos } from '../database/records/dbFixes'
import { startReckoningArrivals } from '../ledger/documents/arrivedGoods'
import { startJoiningDocuments } from '../ledger/joining/joinDocuments'
import { useAuthStore } from '../session/business/useAuthStore'
import { startStockAlerts } from '../session/notifications/stockAlerts'
import { watchSignIn } from '../session/signin/watchSignIn'
import { useSyncStore } from '../session/sync/useSyncStore'
import { offerCrashDiagnosis } from './offerCrashDiagnosis'
import { isOpeningAnew, openAnew } from './openAnew'
import { replaceFile } from './replaceFile'
import { startEvaluatingGoals } from './startEvaluatingGoals'
import { hideSystemSplash } from './systemSplash'

type Problem = Pick<DatabaseError, 'kind' | 'message'>

/** Opens the database and follows who is signed in. Screens wait until `isReady`. */
export function useStartup() {
  const [isReady, setReady] = useState(false)
  const [problem, setProblem] = useState<Problem>()
  /** The file is being checked, or known to be damaged: then more damage is no news. */
  const isInDoubt = useRef(false)
  const hasRecords = useSyncStore((state) => state.hasInitialSyncCompleted)
  const stopWatching = useRef(() => {})

  const start = useCallback(async () => {
    const tell = async (found: Problem) => {
      if (found.kind !== 'damaged') return setProblem(found)
      if (isInDoubt.current) return
      isInDoubt.current = true
      setProblem(undefined)
      // A device without space can't open it anew, and has told so by now: then nobody knows of any damage.
      if (!(await openAnew())) return setProblem((other) => other ?? found)
      isInDoubt.current = false
      await start()
    }
    if (!(await initializeDatabase(tell))) return
    if (isOpeningAnew()) return tell(damageOf())
    setProblem(undefined)
    startStockAlerts()
    void fixChildProductPhotos()
    setReady(true)
    stopWatching.current()
    try {
      stopWatching.current = await watchSignIn()
    } catch (error) {
      console.error('[startup]', error)
      setProblem({ kind: 'other', message: String(error) })
    }
  }, [])

  useEffect(startJoiningDocuments, [])
  useEffect(startReckoningArrivals, [])
  useEffect(startEvaluatingGoals, [])
  useEffect(startTellingOfClosedShifts, [])
  useEffect(() => {
    const started = start()
    const diagnosis = setTimeout(offerCrashDiagnosis, 1500)
    return () => {
      clearTimeout(diagnosis)
      void started.then(() => stopWatching.current())
    }
  }, [start])

  useEffect(() => {
    // Locations of an older version are converted once for each device, so their records must be here first.
    if (isReady && hasRecords) void ejecutarMigracionUbicacionesV2()
  }, [isReady, hasRecords])

  const isKnown = useAuthStore((state) => !state.isAuthChecking)
  useEffect(() => {
    if (isKnown || problem) void hideSystemSplash()
  }, [isKnown, problem])

  const repair = useCallback(async () => {
    if (problem?.kind === 'damaged' && !(await replaceFile())) return
    isInDoubt.current = false
    setProblem(undefined)
    await start()
  }, [problem, start])

  return { isReady, problem, repair }
}
