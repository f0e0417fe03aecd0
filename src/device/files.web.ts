// A browser page has no folders. Its files have object addresses ("blob:…"), which are valid until the page is closed.

export const DocumentDirectoryPath = ''
export const CachesDirectoryPath = ''

export const exists = async () => false

export const copyFile = async () => {
  throw new Error('There is no folder to copy to in a browser')
}

/** A picture as text ("data:…") is a valid address in browsers, so nothing is written. */
export const writePicture = async (picture: string) => picture

export const isOwnPicture = () => false

export const deleteUserFiles = async () => {}

export const writeCsv = async (_name: string, text: string) =>
  URL.createObjectURL(new Blob([text], { type: 'text/csv' }))

/**
 * The content of any address: a picked file, a picture in the cloud, a `data:` text. Fails if a server answers with an
 * error.
 */
export async function readBlob(address: string): Promise<Blob> {
  const answer = await fetch(address)
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
  return answer.blob()
}

export const readFile = async (address: string) =>
  new Uint8Array(await (await readBlob(address)).arrayBuffer())

export const readText = async (address: string) => (await readBlob(address)).text()

export const downloadFile = async (url: string) => URL.createObjectURL(await readBlob(url))
