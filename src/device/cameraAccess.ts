import { Camera } from 'expo-camera'
import { AppState, Linking } from 'react-native'

/** Opens the settings in which the user can allow the camera. Resolves when he is back, with whether he did. */
export async function allowCamera(): Promise<boolean> {
  const isBack = new Promise<void>((resolve) => {
    const listener = AppState.addEventListener('change', (state) => {
      if (state !== 'active') return
      listener.remove()
      resolve()
    })
  })
  await Linking.openSettings()
  await isBack
  return (await Camera.getCameraPermissionsAsync()).granted
}
