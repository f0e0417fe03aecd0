import { getDownloadURL, ref, uploadBytes } from 'firebase/storage'
import { readBlob } from '../device/files'
import { shrinkPicture } from '../device/pictures'
import { storage } from './firebase'

const LONGEST_SIDE = 1024

// Forms wait for the answer, and without a connection the SDK would go on trying for ten minutes. What is under way
// after this time may still end.
storage.maxUploadRetryTime = 10_000
storage.maxOperationRetryTime = 10_000

/** Whether a picture still lies on this device only, like one that was just picked. */
export const isLocalPicture = (address: string) => !/^https?:/i.test(address)

/** Puts a smaller copy of a picture into the cloud and gives its download address, or null when that failed. */
export async function uploadFile(picture: string, path: string): Promise<string | null> {
  try {
    const file = ref(storage, path)
    await uploadBytes(file, await readBlob(await shrinkPicture(picture, LONGEST_SIDE)), {
      contentType: 'image/jpeg',
    })
    return await getDownloadURL(file)
  } catch (error) {
    console.error(`[uploadFile] ${path}`, error)
    return null
  }
}
