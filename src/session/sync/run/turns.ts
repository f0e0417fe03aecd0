const RESET = 'Sync aborted because database was reset'

/** The error of work whose records were removed on purpose: nothing is wrong, and trying again is no use. */
export const resetError = () => new Error(RESET)

export const isReset = (error: unknown) => String(error).includes(RESET)

/** Waits for a promise, and fails as soon as the turn is interrupted. */
export type Wait = <T>(work: Promise<T>) => Promise<T>

/** Runs work that must not overlap, one after the other. */
export class Turns {
  private last: Promise<unknown> = Promise.resolve()
  /** Goes up with each interruption: work of an earlier era is no longer wanted. */
  private era = 0
  private readonly waiting = new Set<(reason: Error) => void>()

  /** Runs the work when its turn comes. It should wait for the cloud through `wait`, so that it can be interrupted. */
  take<T>(work: (wait: Wait) => Promise<T>): Promise<T> {
    const { era } = this
    const isWanted = () => era === this.era
    // `Promise.race` with one promise for the whole turn would keep every result in memory until its end.
    const wait: Wait = async (awaited) => {
      let giveUp = (_: Error) => {}
      try {
        return await new Promise((resolve, reject) => {
          giveUp = reject
          this.waiting.add(giveUp)
          awaited.then(resolve, reject)
          if (!isWanted()) giveUp(resetError())
        })
      } finally {
        this.waiting.delete(giveUp)
      }
    }
    const turn = this.last.then(() => {
      if (!isWanted()) throw resetError()
      return work(wait)
    })
    this.last = turn.catch(() => {})
    return turn
  }

  /** Makes the current work fail, and all that waits behind it. */
  interrupt() {
    this.era++
    for (const giveUp of this.waiting) giveUp(resetError())
  }
}
