import * as SplashScreen from 'expo-splash-screen'

/** Keeps the picture with which Android covers a starting app, until `hideSystemSplash` is called. */
export const holdSystemSplash = () => SplashScreen.preventAutoHideAsync().catch(() => {})

/** Call it as soon as the app has drawn something. Further calls do nothing. */
export const hideSystemSplash = () => SplashScreen.hideAsync().catch(() => {})
