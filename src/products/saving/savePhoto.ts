import type { Producto } from '../../database/tables'
import { copyFile, DocumentDirectoryPath, exists } from '../../device/files'
import { workplace } from '../../session/business/workplace'
import { isLocalPicture, isPictureInRecord, savePicture } from '../../session/files/uploadFile'
import { showAlert } from '../../ui/windows/dialogs'

/** Where the photo of an item is: its address for everybody, and the copy that this device keeps. */
export type Photo = Pick<Producto, 'imagenUrl' | 'imagenLocalUri'>

let last = 0
/** The time in milliseconds, or a little later so that no two are equal: it is used as the name of a file. */
const uniqueTime = () => {
  last = Math.max(Date.now(), last + 1)
  return last
}

/**
 * Sends a photo that was picked. While the cloud is out of reach a small copy travels inside of the record. Nothing when
 * the picture can't be read: the user hears of it, and whatever is being saved goes on without it.
 */
export async function savePhoto(picture: string): Promise<Photo | undefined> {
  if (!isLocalPicture(picture)) return { imagenUrl: picture, imagenLocalUri: picture }
  try {
    const imagenUrl = await savePicture(picture, `images/${workplace().user.uid}/img_${uniqueTime()}.jpg`)
    const other = isPictureInRecord(imagenUrl) ? null : imagenUrl
    return { imagenUrl, imagenLocalUri: (await keepCopy(picture)) ?? other }
  } catch (error) {
    console.error('[savePhoto]', error)
    void showAlert('Error', 'No se pudo subir la imagen.')
  }
}

/** A picked file soon disappears. Browsers keep none. */
async function keepCopy(picture: string): Promise<string | undefined> {
  if (!DocumentDirectoryPath) return undefined
  if (picture.startsWith(DocumentDirectoryPath)) return picture
  try {
    const copy = `${DocumentDirectoryPath}/local_${uniqueTime()}.jpg`
    await copyFile(picture, copy)
    return copy
  } catch (error) {
    console.warn('[savePhoto] no copy on this device:', error)
  }
}

const isHere = (address: string) => exists(address).catch(() => false)

/** A stored photo that never reached the cloud, if this device has it. */
export async function unsentPhoto({ imagenUrl, imagenLocalUri }: Photo): Promise<string | undefined> {
  if (imagenUrl && !isPictureInRecord(imagenUrl)) return undefined
  if (imagenLocalUri && isLocalPicture(imagenLocalUri) && (await isHere(imagenLocalUri)))
    return imagenLocalUri
  return imagenUrl || undefined
}
