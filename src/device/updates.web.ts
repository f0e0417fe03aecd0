import type { Update } from './updates'

// A page that is opened is the newest one already.

export const runningUpdate = { id: null, channel: null }
export const findUpdate = async (): Promise<Update | null> => null
export const downloadUpdate = async (): Promise<Update> => ({ manifest: undefined })
export const restart = async () => window.location.reload()
