import AsyncStorage from '@react-native-async-storage/async-storage'
import { useCallback, useEffect, useRef, useState } from 'react'
import { AppState, BackHandler } from 'react-native'
import { database } from '../../database'
import { downloadUpdate, findUpdate, restart } from '../../device/updates'
import { hasUnsaved } from '../../ui/forms/unsaved'
import { confirm } from '../../ui/windows/dialogs'
import { extractUpdateMessage } from './extractUpdateMessage'

type Status = 'idle' | 'checking' | 'up-to-date' | 'downloading' | 'ready' | 'error'

/** The note of the downloaded update, kept until that update is applied. */
const MESSAGE_KEY = '@ota_pending_update_message'

/** Asked before a restart while a sale or stock check is open. */
const UNSAVED = [
  'Cambios sin guardar',
  'Al reiniciar se pierde lo que no has guardado.',
  { action: 'Reiniciar sin guardar', harmful: true },
] as const

/** The app has more urgent things to load when it starts. */
const FIRST_CHECK_AFTER = 5000

/** Downloads new scripts of the app as soon as there are any; when to restart is up to the user. */
export function useOTAUpdates() {
  const [status, setStatus] = useState<Status>('idle')
  const [updateMessage, setUpdateMessage] = useState<string | null>(null)
  /** The same as `status`, for checks that begin before the screen is drawn again. */
  const latest = useRef<Status>('idle')

  const checkForUpdates = useCallback(async (): Promise<{ found: boolean; message: string }> => {
    const moveTo = (next: Status) => {
      latest.current = next
      setStatus(next)
    }
    const keepMessage = (manifest: unknown) => {
      const message = extractUpdateMessage(manifest)
      if (!message) return
      setUpdateMessage(message)
      AsyncStorage.setItem(MESSAGE_KEY, message).catch(() => {})
    }
    if (latest.current === 'checking' || latest.current === 'downloading') {
      return { found: false, message: 'Verificación en progreso, espera un momento.' }
    }
    if (latest.current === 'ready') {
      return {
        found: true,
        message: '¡La actualización ya está descargada y lista! Reinicia la app para aplicarla.',
      }
    }
    moveTo('checking')
    try {
      const update = await findUpdate()
      if (!update) {
        moveTo('up-to-date')
        return { found: false, message: 'Ya tienes la versión más reciente instalada.' }
      }
      moveTo('downloading')
      keepMessage(update.manifest)
      keepMessage((await downloadUpdate()).manifest)
      moveTo('ready')
      return {
        found: true,
        message: '✅ Actualización descargada exitosamente. Reinicia la app para aplicar los cambios.',
      }
    } catch (error) {
      console.warn('[useOTAUpdates]', error)
      moveTo('error')
      return { found: false, message: `Error: ${error instanceof Error ? error.message : error}` }
    }
  }, [])

  useEffect(() => {
    AsyncStorage.getItem(MESSAGE_KEY)
      // A check may have found a newer one meanwhile.
      .then((saved) => setUpdateMessage((message) => message ?? (saved?.trim() || null)))
      .catch(() => {})
    const timer = setTimeout(checkForUpdates, FIRST_CHECK_AFTER)
    const listener = AppState.addEventListener('change', (state) => {
      if (state === 'active') void checkForUpdates()
    })
    return () => {
      clearTimeout(timer)
      listener.remove()
    }
  }, [checkForUpdates])

  const applyUpdate = useCallback(async () => {
    if (hasUnsaved() && !(await confirm(...UNSAVED))) return
    await AsyncStorage.removeItem(MESSAGE_KEY).catch(() => {})
    try {
      // The new script can't open the database while this one still has it open.
      await database.close()
      await restart()
    } catch (error) {
      console.error('[useOTAUpdates] could not restart', error)
      // The next start takes the downloaded script.
      BackHandler.exitApp()
    }
  }, [])

  return {
    isUpdateReady: status === 'ready',
    isChecking: status === 'checking' || status === 'downloading',
    updateMessage,
    checkForUpdates,
    applyUpdate,
  }
}
