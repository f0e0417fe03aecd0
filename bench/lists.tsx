import { asc, isNull } from 'drizzle-orm'
import { View } from 'react-native'
import { db } from '../src/database'
import { productos } from '../src/database/tables'
import { type RowPlace, useLiveRow, useLiveRows } from '../src/database/useLiveRows'
import { ProductRow } from '../src/inventory/catalogue/ProductRow'
import { type FoundItem, queryItems } from '../src/inventory/catalogue/queryCatalogue'
import { List } from '../src/ui/List'
import { inMB, inMs, type Measurement } from './compare'
import { STORES } from './data'
import { nextFrame, show, timeToDraw } from './stage'

function Products() {
  const ids = db.select({ id: productos.id }).from(productos).where(isNull(productos.parentId))
  const { data } = useLiveRows(ids.orderBy(asc(productos.nombre)), (some) => queryItems(some, STORES[0]!))
  return (
    <List
      items={data}
      empty={{ icon: 'package-variant', title: '' }}
      renderItem={(place) => <Product place={place} />}
    />
  )
}

function Product({ place }: { place: RowPlace<FoundItem> }) {
  const found = useLiveRow(place)
  return found ? <ProductRow found={found} /> : <View style={{ height: 74 }} />
}

const open = () => timeToDraw(/Funda/, () => show(<Products />))

const findList = () =>
  [...document.querySelectorAll('*')].find(
    ({ scrollHeight, clientHeight }) => clientHeight > 0 && scrollHeight > 100 * clientHeight,
  )

/** All over the list, there and back. */
async function jump(times: number) {
  // It gets its full length a moment after its first rows.
  while (!findList()) await nextFrame()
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
  async () => {
    const before = heap()
    await jump(300)
    const after = heap()
    show(null)
    return inMB('  Left in memory by 300 jumps', Math.max(0, after - before), 5)
  },
]
