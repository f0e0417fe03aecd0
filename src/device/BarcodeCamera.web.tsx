import { BarcodeDetector, prepareZXingModule } from 'barcode-detector/ponyfill'
import { type CSSProperties, useEffect, useEffectEvent, useRef } from 'react'
import decoder from 'zxing-wasm/reader/zxing_reader.wasm'
import type { BarcodeCameraProps } from './BarcodeCamera'

// Otherwise the decoder comes from a public server.
prepareZXingModule({ overrides: { locateFile: () => decoder } })

/** Between two looks at the picture. */
const PAUSE = 120

/** The same for browsers, each with the decoder that the app brings along: their own ones read different codes. */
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
      if (!isOpen) return close(camera)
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
      close(camera)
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

// Bars of a small code are too thin for the size that browsers choose.
const openCamera = () =>
  navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
  })

const close = (camera?: MediaStream) => {
  for (const track of camera?.getTracks() ?? []) track.stop()
}

/** Asks again. A browser that was told to refuse for good doesn't even ask. */
export async function allowCamera(): Promise<boolean> {
  try {
    close(await openCamera())
    return true
  } catch {
    return false
  }
}
