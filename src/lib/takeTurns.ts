/** Gives a function that runs jobs one after the other. If a job fails, the next ones still run. */
export function takeTurns() {
  let last: Promise<unknown> = Promise.resolve()
  return <T>(job: () => Promise<T>): Promise<T> => {
    const result = last.then(job)
    last = result.catch(() => {})
    return result
  }
}
