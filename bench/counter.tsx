import { asc, eq } from 'drizzle-orm'
import { db, write } from '../src/database'
import {
  kitItems,
  movimientoHistorial,
  movimientoProductos,
  movimientos,
  type Producto,
  productos,
} from '../src/database/tables'
import { VentaPOSScreen } from '../src/sales/venta/VentaPOSScreen'
import { useActiveStore } from '../src/session/business/useActiveStore'
import { attach, insertBare } from './bareForm'
import { compare, type Measurement } from './compare'
import { createSale } from './data'
import { plainSearch } from './search'
import { show, showPage } from './stage'

/** The till of a wide window. */
async function openCounter() {
  showPage(VentaPOSScreen)
  await drawn(() => document.querySelector('input'))
}

/** Waits until the page shows what `find` looks for, and gives that. */
const drawn = <T,>(find: () => T | null | undefined | false) =>
  new Promise<T>((resolve) => {
    const look = () => {
      const found = find()
      if (!found) return
      observer.disconnect()
      resolve(found)
    }
    const observer = new MutationObserver(look)
    observer.observe(document, { subtree: true, childList: true, attributes: true, characterData: true })
    look()
  })
const shows = (text: string) => drawn(() => document.body.textContent!.includes(text))
const button = (name: string) =>
  drawn(() => document.querySelector<HTMLElement>(`button[aria-label^="${name}"]:not([disabled])`))

let model = 1000
const nextModel = () => `modelo ${++model}`

const search: Measurement = async (driver) => {
  await openCounter()
  const [name, typed, bare] = await compare('From a keystroke to the drawn hits', {
    form: {
      async run() {
        const text = nextModel()
        const field = document.querySelector('input')!
        // React listens to the browser's own way to change a field.
        Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!.call(field, text)
        field.dispatchEvent(new Event('input', { bubbles: true }))
        await shows(text)
      },
    },
    bare: { run: () => driver.all(...plainSearch(nextModel())) },
    limit: 2,
    rounds: 10,
    runs: 10,
  })
  show(null)
  // Drawing 15 rows takes longer than finding them; `search` compares the finding alone.
  return [name, typed, bare, '', '100 ms']
}

/** A kit of three products. Its sale writes a line for each of them, too. */
const KIT = { id: 'regalo', nombre: 'Regalo', precioPublico: 500, categoriaId: '', userId: 'lupita' }

async function scan(product: Producto) {
  useActiveStore.getState().setProductForModal(product)
  await drawn(() => document.querySelector(`[aria-label="Cantidad de ${product.nombre}"]`))
}

/** What the customer waits for with his change in the hand. */
const sale: Measurement = async (driver) => {
  const goods = await db.select().from(productos).orderBy(asc(productos.nombre)).limit(9)
  await write('kit', async (tx) => {
    await tx.insert(productos).values({ ...KIT, isKit: true })
    for (const { id } of goods.slice(0, 3)) {
      await tx
        .insert(kitItems)
        .values({ kitId: KIT.id, productoId: id, cantidad: 1, varianteLibre: false, userId: KIT.userId })
    }
  })
  const [kit] = await db.select().from(productos).where(eq(productos.id, KIT.id))
  await openCounter()
  const row = await compare('Payment to ticket, 10 lines with a kit', {
    form: {
      async prepare() {
        await attach(driver)
        for (const product of [...goods, kit!]) await scan(product)
        ;(await button('Cobrar')).click()
        await button('Confirmar Pago')
      },
      async run() {
        ;(await button('Confirmar Pago')).click()
        await shows('COBRO EXITOSO')
      },
    },
    bare: {
      async prepare() {
        ;(await button('Nueva Venta')).click()
        await shows('Tu carrito está vacío')
      },
      async run() {
        const { sale, lines, entry } = createSale(goods)
        return insertBare(driver, [
          [movimientos, [{ ...sale }]],
          [movimientoProductos, [...lines, ...createSale(goods).lines.slice(0, 3)]],
          [movimientoHistorial, [entry]],
        ])
      },
    },
    limit: 2,
    rounds: 15,
  })
  show(null)
  return row
}

export const counter: Measurement[] = [search, sale]
