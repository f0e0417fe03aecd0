import { getDownloadURL, ref, uploadBytes } from 'firebase/storage'
import { readBlob, readFile } from '../../device/files'
import { shrinkPicture } from '../../device/pictures'
import { storage } from '../firebase/firebase'
import { thisDevice } from '../sync/device'

/** The longer side of a picture, in pixels: in the cloud, and inside of a record, which may hold a megabyte at most. */
const LONGEST_SIDE = { inCloud: 1024, inRecord: 512 }

/** Whether a picture still lies on this device only, like one that was just picked. */
export const isLocalPicture = (address: string) => !/^https?:/i.test(address)

/** Whether `savePicture` had to leave a picture in its record. Saving it again sends it. */
export const isPictureInRecord = (address: string | null | undefined): address is string =>
  !!address?.startsWith('data:')

/**
 * Whether a picture was uploaded to the cloud that the app is connected to. Records come from other devices too, and an
 * address in them may lead anywhere.
 */
export function isInOwnCloud(address: string): boolean {
  // What the SDK takes for an address besides this form, it reads less strictly.
  if (!/^https?:\/\/[^/]+\/v0\/b\//i.test(address)) return false
  try {
    return ref(storage, address).bucket === ref(storage).bucket
  } catch {
    return false
  }
}

/** A picked picture in the size that is sent, with which all further steps are quick. Fails when it can't be opened. */
export const openPicked = (picture: string) => shrinkPicture(picture, LONGEST_SIDE.inCloud)

/** Puts a smaller copy of a picture into the cloud and gives its download address, or null when that failed. */
export async function uploadFile(picture: string, path: string): Promise<string | null> {
  try {
    // Forms wait for the answer, and without a connection the SDK would go on trying for half a minute.
    await thisDevice.reachability.cloudTime()
    const file = ref(storage, path)
    await uploadBytes(file, await readBlob(await shrinkPicture(picture, LONGEST_SIDE.inCloud)), {
      contentType: 'image/jpeg',
    })
    return await getDownloadURL(file)
  } catch (error) {
    console.error(`[uploadFile] ${path}`, error)
    return null
  }
}

/**
 * The address to keep of a picked picture. While the cloud is out of reach that is a small copy as text, which travels
 * inside of its record: the place of a picked file means nothing to other devices, and soon nothing to this one.
 */
export async function savePicture(picture: string, path: string): Promise<string> {
  return (await uploadFile(picture, path)) ?? keepInRecord(picture)
}

/** The small copy alone, for records that can't wait for the cloud. */
export async function keepInRecord(picture: string): Promise<string> {
  if (isPictureInRecord(picture)) return picture
  const bytes = await readFile(await shrinkPicture(picture, LONGEST_SIDE.inRecord))
  return `data:image/jpeg;base64,${btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))}`
}
