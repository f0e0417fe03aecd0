import type { Update, UpdateLogEntry } from './updates'

// A browser always loads the newest version of the page, so there are no updates.

export const runningUpdate = { id: null, channel: null }
export const findUpdate = async (): Promise<Update | null> => null
export const downloadUpdate = async (): Promise<Update> => ({ manifest: undefined })
export const readUpdateLog = async (_maxAge: number): Promise<UpdateLogEntry[]> => []
export const restart = async () => window.location.reload()
