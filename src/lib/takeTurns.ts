/** Runs jobs one after the other, however many are asked for at once. One that fails holds up none. */
export function takeTurns() {
  let last: Promise<unknown> = Promise.resolve()
  return <T>(job: () => Promise<T>): Promise<T> => {
    const result = last.then(job)
    last = result.catch(() => {})
    return result
  }
}
