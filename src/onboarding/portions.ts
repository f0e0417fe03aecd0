/** So many records go into the database at a time: few enough for the screen to stay alive and show how it goes on. */
const PORTION = 1000

/** The items portion by portion, each with how many are done after it. */
export function* portionsOf<T>(items: readonly T[]): Generator<[portion: T[], done: number]> {
  for (let start = 0; start < items.length; start += PORTION) {
    const portion = items.slice(start, start + PORTION)
    yield [portion, start + portion.length]
  }
}
