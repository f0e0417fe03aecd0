/** How long the screen may wait for its turn, in milliseconds. */
const SLICE = 50
/** Whoever has so many items has just worked on them, and the first slice would come on top. */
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
