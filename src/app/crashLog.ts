import AsyncStorage from '@react-native-async-storage/async-storage'
import { listen } from '../lib/appEvents'
import { watchErrors } from './watchErrors'

export interface CrashLogRecord {
  /** ISO 8601. */
  timestamp: string
  errorMessage: string
  errorStack: string
  isFatal: boolean
}

const KEY = 'last_js_error_log'

async function keep(error: unknown, isFatal = false): Promise<void> {
  const { message, stack } = (error ?? {}) as Partial<Error>
  const record: CrashLogRecord = {
    timestamp: new Date().toISOString(),
    errorMessage: message || String(error),
    errorStack: stack || 'No stack trace',
    isFatal,
  }
  try {
    await AsyncStorage.setItem(KEY, JSON.stringify(record))
  } catch (failure) {
    console.warn('[crashLog] could not be written', failure)
  }
}

/** From here on the last error that nobody caught, or that kept a page from being drawn, is kept for the next start. */
export function registerGlobalErrorHandler() {
  watchErrors(keep)
  listen('onPageFailed', keep)
}

export async function checkAndGetCrashLog(): Promise<CrashLogRecord | null> {
  try {
    return JSON.parse((await AsyncStorage.getItem(KEY)) || 'null')
  } catch (error) {
    console.warn('[crashLog] could not be read', error)
    return null
  }
}

export async function clearCrashLog(): Promise<void> {
  await AsyncStorage.removeItem(KEY).catch((error) => console.warn('[crashLog] could not be cleared', error))
}
