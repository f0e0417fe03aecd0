import { Camera, CameraView, useCameraPermissions } from 'expo-camera'
import { useEffect, useEffectEvent } from 'react'
import { AppState, Linking, StyleSheet } from 'react-native'

/** Why there is no picture: the user doesn't allow it, or there is no camera that could give one. */
export type CameraProblem = 'refused' | 'missing'

export interface BarcodeCameraProps {
  /** Hears a code again and again, for as long as the camera sees it. */
  onCode: (code: string) => void
  onProblem: (problem: CameraProblem) => void
}

/** Shows what the camera at the back sees, and reads the barcodes in it. */
export function BarcodeCamera({ onCode, onProblem }: BarcodeCameraProps) {
  const [permission] = useCameraPermissions({ request: true })
  const isRefused = permission?.granted === false
  const refuse = useEffectEvent(() => onProblem('refused'))
  useEffect(() => {
    if (isRefused) refuse()
  }, [isRefused])
  if (!permission?.granted) return null
  return (
    <CameraView
      style={StyleSheet.absoluteFill}
      facing="back"
      barcodeScannerSettings={{
        barcodeTypes: ['ean13', 'ean8', 'upc_a', 'upc_e', 'code128', 'code39', 'code93', 'qr'],
      }}
      onBarcodeScanned={({ raw, data }) => {
        // `data` shortens some codes for the eye. What is missing arrives as a word.
        const code = raw ?? data
        if (code && code !== 'null') onCode(code)
      }}
      onMountError={() => onProblem('missing')}
    />
  )
}

/** Sends the user where he can allow the camera, and tells whether he did once he is back. */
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
