import { InventarioScreen } from '../src/inventory/inventario/InventarioScreen'
import { attach } from './bareForm'
import { inMB, inMs, type Measurement } from './compare'
import { nextFrame, show, showPage, timeToDraw } from './stage'

const open = () => timeToDraw(/Funda/, () => showPage(InventarioScreen))

const findList = () =>
  [...document.querySelectorAll('*')].find(
    ({ scrollHeight, clientHeight }) => clientHeight > 0 && scrollHeight > 100 * clientHeight,
  )

/** Scrolls to so many places all over the list, forwards and backwards. */
async function jump(times: number) {
  // The list gets its full length a moment after its first rows. Until then it may jump back to its top.
  while (!findList()) await nextFrame()
  await new Promise((resolve) => setTimeout(resolve, 300))
  const list = findList()!
  const taken: number[] = []
  for (let index = 0; index < times; index++) {
    const place = ((index * 37) % 100) / 100
    const scroll = () => {
      list.scrollTop = place * (list.scrollHeight - list.clientHeight)
    }
    taken.push(await timeToDraw(/Funda/, scroll))
  }
  return taken
}

const heap = () => {
  const { gc } = globalThis as { gc?: () => void }
  gc?.()
  return (performance as unknown as { memory: { usedJSHeapSize: number } }).memory.usedJSHeapSize
}

export const lists: Measurement[] = [
  async () => {
    const taken: number[] = []
    for (let time = 0; time < 5; time++) {
      taken.push(await open())
      show(null)
      await nextFrame()
    }
    return inMs('First rows of 20,000 products', taken, 300)
  },
  async () => {
    await open()
    return inMs('  Jump anywhere among them', await jump(100), 100)
  },
  async (driver) => {
    let queries = 0
    const all: typeof driver.all = (...query) => {
      queries++
      return driver.all(...query)
    }
    await attach({ ...driver, all })
    await open()
    await jump(0)
    queries = 0
    await jump(100)
    // Some twenty cards come into view each time. They are read fifty at a time.
    return ['  Queries for a jump', (queries / 100).toFixed(1), '', '', '3']
  },
  async () => {
    const before = heap()
    await jump(300)
    const after = heap()
    show(null)
    return inMB('  Left in memory by 300 jumps', Math.max(0, after - before), 5)
  },
]
