import { isFileWhole, reopenFile } from '../database'

/**
 * Opens the file anew that seems to be damaged, and gives whether it is whole: often only the access to it has broken.
 */
export async function openAnew(): Promise<boolean> {
  await reopenFile()
  return isFileWhole()
}

/** Whether the app was started by `openAnew`, which must be called once more then. */
export const isOpeningAnew = () => false
