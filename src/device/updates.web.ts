import type { Update, UpdateLogEntry } from './updates'

// A page that is opened is the newest one already.

export const runningUpdate = { id: null, channel: null }
export const findUpdate = async (): Promise<Update | null> => null
export const downloadUpdate = async (): Promise<Update> => ({ manifest: undefined })
export const readUpdateLog = async (_maxAge: number): Promise<UpdateLogEntry[]> => []
export const restart = async () => window.location.reload()
