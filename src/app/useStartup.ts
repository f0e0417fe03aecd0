import { useCallback, useEffect, useRef, useState } from 'react'
import { startTellingOfClosedShifts } from '../cash/tellOfClosedShifts'
import { type DatabaseError, initializeDatabase } from '../database'
import { ejecutarMigracionUbicacionesV2, fixChildProductPhotos } from '../database/records/dbFixes'
import { startReckoningArrivals } from '../ledger/documents/arrivedGoods'
import { startJoiningDocuments } from '../ledger/documents/joinDocuments'
import { useAuthStore } from '../session/business/useAuthStore'
import { startStockAlerts } from '../session/notifications/stockAlerts'
import { watchSignIn } from '../session/signin/watchSignIn'
import { useSyncStore } from '../session/sync/useSyncStore'
import { offerCrashDiagnosis } from './offerCrashDiagnosis'
import { replaceFile } from './replaceFile'
import { startEvaluatingGoals } from './startEvaluatingGoals'
import { hideSystemSplash } from './systemSplash'

/** Opens the database and follows who is signed in. Screens wait until `isReady`. */
export function useStartup() {
  const [isReady, setReady] = useState(false)
  const [problem, setProblem] = useState<Pick<DatabaseError, 'kind' | 'message'>>()
  const hasRecords = useSyncStore((state) => state.hasInitialSyncCompleted)
  const stopWatching = useRef(() => {})

  const start = useCallback(async () => {
    if (!(await initializeDatabase(setProblem))) return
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
    setProblem(undefined)
    await start()
  }, [problem, start])

  return { isReady, problem, repair }
}
