import { registerRootComponent } from 'expo'
import { openExpoDriver } from '../src/database/file/expoDriver'
import type { Measurement, Row } from './compare'
import { counter } from './counter'
import { measureDataImport, measureImport } from './import'
import { lists } from './lists'
import { openPhone, pass, sell } from './phone'
import { editProduct } from './product'
import { type drawn, measureShop, subjects } from './shop'
import { Stage } from './stage'
import { measureSync, signUp } from './sync'

// Waits for the calls of `main.ts`, and shows what is to be measured.
registerRootComponent(Stage)

const here: Record<(typeof drawn)[number], Measurement[]> = { products: [editProduct], lists, counter }

const openFile = () => openExpoDriver('bench', console.error)

const bench = {
  shop: async (names: string[]) =>
    measureShop(await openFile(), { ...subjects, ...here }, names, window.report),
  signUp,
  sync: async () => window.report(...(await measureSync(await openFile()))),
  openPhone: async () => openPhone(await openFile()),
  sell,
  pass,
  import: async (address: string) => window.report(...(await measureImport(await openFile(), address))),
  importData: async (address: string) =>
    window.report(...(await measureDataImport(await openFile(), address))),
}

declare global {
  interface Window {
    bench: typeof bench
    /** Prints a line. */
    report: (...rows: Row[]) => Promise<void>
  }
}

window.bench = bench
