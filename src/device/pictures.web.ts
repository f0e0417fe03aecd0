import { takeTurns } from '../lib/takeTurns'

// Not with the library of `pictures.ts`: in browsers that blocks the page for seconds while it changes a large photo.

interface Size {
  width: number
  height: number
}

type Plan = (picture: Size) => Size & { scale?: number; degrees?: number }

/** Changes one picture at a time: open photos take much memory, in the browser of a phone, too. */
const inTurn = takeTurns()
const draw = (address: string, plan: Plan) => inTurn(() => drawNow(address, plan))

/** Lays the middle of a picture on the middle of a new one. */
async function drawNow(address: string, plan: Plan): Promise<string> {
  const image = new Image()
  // Without this a page can show pictures from another server, like the cloud, but not change them.
  image.crossOrigin = 'anonymous'
  image.src = address
  await image.decode()
  const picture = { width: image.naturalWidth, height: image.naturalHeight }
  const { width, height, scale = 1, degrees = 0 } = plan(picture)
  const canvas = new OffscreenCanvas(width, height)
  const context = canvas.getContext('2d')!
  // A JPEG would show transparent parts in black.
  context.fillStyle = 'white'
  context.fillRect(0, 0, width, height)
  context.imageSmoothingQuality = 'high'
  context.translate(width / 2, height / 2)
  context.rotate((degrees * Math.PI) / 180)
  context.scale(scale, scale)
  context.drawImage(image, -picture.width / 2, -picture.height / 2)
  return URL.createObjectURL(await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.8 }))
}

export const cutPicture = (address: string, width: number, height: number) =>
  draw(address, (picture) => ({
    width,
    height,
    scale: Math.max(width / picture.width, height / picture.height),
  }))

export const shrinkPicture = (address: string, longest: number) =>
  draw(address, (picture) => {
    const scale = Math.min(1, longest / Math.max(picture.width, picture.height))
    return { width: Math.round(picture.width * scale), height: Math.round(picture.height * scale), scale }
  })

export const rotatePicture = (address: string, degrees: number) =>
  draw(address, ({ width, height }) =>
    degrees % 180 === 0 ? { width, height, degrees } : { width: height, height: width, degrees },
  )
