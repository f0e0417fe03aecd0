import { pickImage } from '../device/pickImage'
import { takePhoto } from '../session/files/takePhoto'
import { choose } from '../ui'

/**
 * Asks for a photo of something that is sold. Gives its address; null if the user wants none, which `remove` offers;
 * and nothing if it stays as it is.
 */
export async function pickPhoto(title: string, remove?: string): Promise<string | null | undefined> {
  const way = await choose(title, 'Elige una opción', [
    { value: 'camera' as const, label: 'Tomar foto' },
    { value: 'gallery' as const, label: 'Elegir de la galería' },
    ...(remove ? [{ value: 'none' as const, label: remove, harmful: true }] : []),
  ])
  if (!way) return undefined
  if (way === 'none') return null
  const size = { crop: true, width: 400, height: 400 }
  return (await (way === 'camera' ? takePhoto(size) : pickImage(size))) ?? undefined
}
