import { openExpoDriver } from '../src/database/expoDriver'
import { measureImport } from './catalogue'
import { measureDatabase } from './database'
import { editProduct } from './product'
import { measureSync, signUp } from './sync'

// The page shows nothing: it waits for the calls of `main.ts`.

const openFile = () => openExpoDriver('bench', console.error)

const bench = {
  async database() {
    const driver = await openFile()
    return [...(await measureDatabase(driver)), await editProduct(driver)]
  },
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
