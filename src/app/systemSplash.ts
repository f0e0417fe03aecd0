import * as SplashScreen from 'expo-splash-screen'

/** Keeps the picture that the system shows while it loads the app. */
export const holdSystemSplash = () => SplashScreen.preventAutoHideAsync().catch(() => {})

/** Once there is something to see. Calling it again does no harm. */
export const hideSystemSplash = () => SplashScreen.hideAsync().catch(() => {})
