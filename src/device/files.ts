import { Directory, File, Paths } from 'expo-file-system'

// Files are always named by their whole address ("file:///…"), because pictures and the share sheet need that.

/** The folder for files that are kept until the app is removed. */
export const DocumentDirectoryPath = Paths.document.uri.replace(/\/$/, '')

/** The folder for files that Android may delete when the phone is full. */
export const CachesDirectoryPath = Paths.cache.uri.replace(/\/$/, '')

export const exists = async (address: string): Promise<boolean> => new File(address).exists

export const copyFile = (from: string, to: string): Promise<void> =>
  new File(from).copy(new File(to), { overwrite: true })

/** Writes a picture that a record holds as text ("data:image/jpeg;base64,…") to a file. Gives the file's address. */
export async function writePicture(picture: string, to: string): Promise<string> {
  new File(to).write(picture.slice(picture.indexOf(',') + 1), { encoding: 'base64' })
  return to
}

/** Whether an address is that of a picture in the app's own folders, and not of another file. */
export const isOwnPicture = (address: string): boolean =>
  [DocumentDirectoryPath, CachesDirectoryPath].some((folder) => address.startsWith(`${folder}/`)) &&
  /\.(jpe?g|png|webp)$/i.test(address) &&
  !/(\/|%2f)(\.|%2e){2}(\/|%2f)/i.test(address)

/** Writes a table to a file that can be shared. Replaces an earlier file of this name. Gives the file's address. */
export async function writeCsv(name: string, text: string): Promise<string> {
  const file = new File(Paths.cache, name)
  file.write(text)
  return file.uri
}

/** The folder with copies of the files that were picked: price lists, or all records of a business, under any name. */
const PICKED = 'DocumentPicker'

/**
 * Deletes the user's files from the app's folders: photos of products, tickets, exported customers, imported lists. The
 * subfolders of the one whose files are kept hold parts of the app itself, and stay.
 */
export async function deleteUserFiles(): Promise<void> {
  deleteIn(Paths.document, false)
  deleteIn(Paths.cache, true)
}

function deleteIn(folder: Directory, isDeep: boolean) {
  for (const entry of folder.list()) {
    if (entry instanceof Directory) {
      if (entry.name === PICKED) entry.delete()
      else if (isDeep) deleteIn(entry, true)
    } else if (/^(?!ExponentAsset-).*\.(jpe?g|png|webp|csv|pdf)$/i.test(entry.name)) entry.delete()
  }
}

export const readFile = (address: string): Promise<Uint8Array> => new File(address).bytes()

/** The text of a file in UTF-8, read without holding up the screen. */
export const readText = (address: string): Promise<string> => new File(address).text()

/** For uploads: the only form in which Android lets a script send a file. Its `fetch` opens no files. */
export const readBlob = (address: string) =>
  new Promise<Blob>((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.onload = () => resolve(request.response)
    request.onerror = () => reject(new Error(`${address} could not be read`))
    request.responseType = 'blob'
    request.open('GET', address)
    request.send()
  })

/**
 * Gives the address of the finished file. Fails when the server answers with anything but the file, and leaves nothing
 * under its name when the connection breaks halfway.
 */
export async function downloadFile(
  url: string,
  to: string,
  onProgress?: (share: number) => void,
): Promise<string> {
  const part = new File(`${to}.part`)
  const task = File.createDownloadTask(url, part, {
    // Servers that don't tell the size give -1.
    onProgress: ({ bytesWritten, totalBytes }) =>
      onProgress?.(totalBytes > 0 ? Math.min(1, bytesWritten / totalBytes) : 0),
  })
  await task.downloadAsync()
  await part.move(new File(to), { overwrite: true })
  return to
}
