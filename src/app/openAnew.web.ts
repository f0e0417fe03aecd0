import { isFileWhole } from '../database'
import { endReason, loadPageOnce, wasLoadedFor } from '../database/file/loadPageOnce'

// Only a new page gets a new access to the file.

export async function openAnew(): Promise<boolean> {
  await loadPageOnce('in doubt')
  const isWhole = await isFileWhole()
  if (isWhole) endReason('in doubt')
  return isWhole
}

export const isOpeningAnew = () => wasLoadedFor('in doubt')
