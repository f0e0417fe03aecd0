import AsyncStorage from '@react-native-async-storage/async-storage'
import type { PersistStorage } from 'zustand/middleware'

/**
 * Where the session's stores keep their lasting fields. What can't be read counts as nothing: a store that failed to
 * load would never say that it is loaded, and the start of the app waits for that.
 */
export function deviceStorage<Saved>(): PersistStorage<Saved> {
  return {
    getItem: async (name) => {
      try {
        return JSON.parse((await AsyncStorage.getItem(name)) ?? 'null')
      } catch (error) {
        console.warn(`[persisted] ${name} could not be read`, error)
        return null
      }
    },
    setItem: (name, value) =>
      AsyncStorage.setItem(name, JSON.stringify(value)).catch((error) =>
        console.warn(`[persisted] ${name} could not be saved`, error),
      ),
    removeItem: (name) => AsyncStorage.removeItem(name),
  }
}

interface Persisted {
  persist: { hasHydrated: () => boolean; onFinishHydration: (listener: () => void) => () => void }
}

/** Waits until a store has read its saved fields. */
export const isLoaded = ({ persist }: Persisted) =>
  new Promise<void>((resolve) => {
    if (persist.hasHydrated()) resolve()
    else persist.onFinishHydration(() => resolve())
  })
