import { ImageManipulator, type ImageRef, SaveFormat } from 'expo-image-manipulator'

// Each gives the address of a changed copy, always a JPEG.

const open = (address: string) => ImageManipulator.manipulate(address).renderAsync()

const save = async (image: ImageRef) =>
  (await image.saveAsync({ format: SaveFormat.JPEG, compress: 0.8 })).uri

/** The middle of a picture, in exactly this size. */
export async function cutPicture(address: string, width: number, height: number): Promise<string> {
  const image = await open(address)
  const scale = Math.min(image.width / width, image.height / height)
  const part = { width: Math.floor(width * scale), height: Math.floor(height * scale) }
  const originX = Math.floor((image.width - part.width) / 2)
  const originY = Math.floor((image.height - part.height) / 2)
  const context = ImageManipulator.manipulate(image).crop({ originX, originY, ...part })
  return save(await context.resize({ width, height }).renderAsync())
}

/** The longer side gets at most this many pixels. */
export async function shrinkPicture(address: string, longest: number): Promise<string> {
  const image = await open(address)
  if (Math.max(image.width, image.height) <= longest) return save(image)
  const size = image.width > image.height ? { width: longest } : { height: longest }
  return save(await ImageManipulator.manipulate(image).resize(size).renderAsync())
}

/** Turned clockwise, by quarters. */
export const rotatePicture = async (address: string, degrees: number): Promise<string> =>
  save(await ImageManipulator.manipulate(address).rotate(degrees).renderAsync())
