/** So many records are written at a time: with more of them the screen would stand still. */
const PORTION = 1000

/** Parts items into portions, each with the number of items up to its end. */
export function* portionsOf<T>(items: readonly T[]): Generator<[portion: T[], done: number]> {
  for (let start = 0; start < items.length; start += PORTION) {
    const portion = items.slice(start, start + PORTION)
    yield [portion, start + portion.length]
  }
}
