import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill'
import { type CSSProperties, useEffect, useEffectEvent, useRef } from 'react'
import decoder from 'zxing-wasm/reader/zxing_reader.wasm'
import type { BarcodeCameraProps } from './BarcodeCamera'
import { closeCamera, openCamera } from './cameraAccess.web'

// Loads the decoder from the app's own files. By default it comes from a public server.
prepareZXingModule({ overrides: { locateFile: () => decoder } })

/** The time between two attempts to find a code in the camera's picture, in ms. */
const PAUSE = 120

/**
 * Shows what the camera at the back sees, and reads the barcodes in it. All browsers use the decoder that comes with
 * the app: those that have one of their own read different kinds of codes.
 */
export function BarcodeCamera({ onCode, onProblem }: BarcodeCameraProps) {
  const video = useRef<HTMLVideoElement>(null)
  const tell = useEffectEvent(onCode)
  const complain = useEffectEvent(onProblem)
  useEffect(() => {
    let isOpen = true
    let camera: MediaStream | undefined
    const watch = async (picture: HTMLVideoElement) => {
      const detector = new BarcodeDetector({
        formats: ['ean_13', 'ean_8', 'upc_a', 'upc_e', 'code_128', 'code_39', 'code_93', 'qr_code'],
      })
      camera = await openCamera()
      // The user may have left while the browser was asking him.
      if (!isOpen) return closeCamera(camera)
      picture.srcObject = camera
      await picture.play()
      while (isOpen) {
        const [found] = await detector.detect(picture)
        if (isOpen && found?.rawValue) tell(found.rawValue)
        await new Promise((resolve) => setTimeout(resolve, PAUSE))
      }
    }
    watch(video.current!).catch((error) => {
      if (!isOpen) return
      console.warn('[camera]', error)
      complain(error.name === 'NotAllowedError' ? 'refused' : 'missing')
    })
    return () => {
      isOpen = false
      closeCamera(camera)
    }
  }, [])
  return <video ref={video} muted playsInline style={whole} />
}

const whole: CSSProperties = {
  position: 'absolute',
  width: '100%',
  height: '100%',
  objectFit: 'cover',
}
