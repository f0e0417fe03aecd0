// A page has no folders. Its files are object addresses ("blob:…"), which end with the page.

export const DocumentDirectoryPath = ''
export const CachesDirectoryPath = ''

export const exists = async () => false

export const copyFile = async () => {
  throw new Error('There is no folder to copy to in a browser')
}

/** The text is as good an address as any. */
export const writePicture = async (picture: string) => picture

export const isOwnPicture = () => false

export const writeCsv = async (_name: string, text: string) =>
  URL.createObjectURL(new Blob([text], { type: 'text/csv' }))

/** Of any address: a picked file, a picture in the cloud, a `data:` text. An error page is no file. */
export async function readBlob(address: string): Promise<Blob> {
  const answer = await fetch(address)
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
  return answer.blob()
}

export const readFile = async (address: string) =>
  new Uint8Array(await (await readBlob(address)).arrayBuffer())

export const readText = async (address: string) => (await readBlob(address)).text()

export const downloadFile = async (url: string) => URL.createObjectURL(await readBlob(url))
