import AsyncStorage from '@react-native-async-storage/async-storage'
import * as sdk from 'firebase/auth'

// The SDK's types know only its browser build, and under Node this function doesn't exist.
const { getReactNativePersistence } = sdk as {
  getReactNativePersistence?: (storage: typeof AsyncStorage) => sdk.Persistence
}

/** Where the sign-in is kept between two starts of the app. */
export const persistence = getReactNativePersistence?.(AsyncStorage) ?? sdk.inMemoryPersistence
