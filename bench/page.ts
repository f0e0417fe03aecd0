import { openExpoDriver } from '../src/database/expoDriver'
import { measureImport } from './catalogue'
import { measureDatabase } from './database'
import { measureSync, signUp } from './sync'

// The page shows nothing: it waits for the calls of `main.ts`.

const openFile = () => openExpoDriver('bench', console.error)

const bench = {
  database: async () => measureDatabase(await openFile()),
  signUp,
  sync: async () => measureSync(await openFile()),
  import: async (address: string) => measureImport(await openFile(), address),
}

declare global {
  interface Window {
    bench: typeof bench
  }
}

window.bench = bench
