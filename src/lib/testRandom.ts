/** Random numbers for tests. The same seed gives the same numbers, so that a failed test fails again. */
export function randomFrom(seed: number) {
  let last = seed
  const below = (limit: number) => {
    last = (last * 48_271) % 2_147_483_647
    return last % limit
  }
  return { below, pick: <T>(...items: readonly T[]) => items[below(items.length)]! }
}
