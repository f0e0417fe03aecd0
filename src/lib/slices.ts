import { groupBy } from './groupBy'

/** How long the work goes on before the screen has its turn, in ms. */
const SLICE = 50
/** With more items than this the screen has its turn first, too: making such a list has already taken some time. */
const MANY = 1000

/** Lets the screen draw and answer taps before the work goes on. */
export const pause = (milliseconds = 0) => new Promise<void>((resolve) => setTimeout(resolve, milliseconds))

/** `items.map(work)` for long lists: the screen stays alive, and `onProgress` hears how many are done. */
export async function mapInSlices<T, R>(
  items: readonly T[],
  work: (item: T, index: number) => R,
  onProgress?: (done: number) => void,
): Promise<R[]> {
  const results: R[] = []
  if (items.length > MANY) await pause()
  let sliceEnd = Date.now() + SLICE
  for (const item of items) {
    results.push(work(item, results.length))
    if (Date.now() < sliceEnd) continue
    onProgress?.(results.length)
    await pause()
    sliceEnd = Date.now() + SLICE
  }
  return results
}

/** `groupBy` for long lists whose keys take long to make. */
export async function groupInSlices<T, Key>(
  items: readonly T[],
  keyOf: (item: T) => Key,
): Promise<Map<Key, T[]>> {
  const keys = (await mapInSlices(items, keyOf)).values()
  return groupBy(items, () => keys.next().value as Key)
}
