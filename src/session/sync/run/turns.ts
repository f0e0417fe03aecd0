const RESET = 'Sync aborted because database was reset'

/** The records went away on purpose: nothing is wrong, and there is nothing to try again. */
export const resetError = () => new Error(RESET)

export const isReset = (error: unknown) => String(error).includes(RESET)

/** Waits for something as long as the turn is wanted, and fails when it no longer is. */
export type Wait = <T>(work: Promise<T>) => Promise<T>

/** Work that must not overlap: one after the other, in the order asked for. */
export class Turns {
  private last: Promise<unknown> = Promise.resolve()
  private era = 0
  private readonly waiting = new Set<(reason: Error) => void>()

  /** Whatever the work waits for, such as the cloud, should go through its `wait`. */
  take<T>(work: (wait: Wait) => Promise<T>): Promise<T> {
    const { era } = this
    const isWanted = () => era === this.era
    // Not a race with one promise for the whole turn: that would hold on to every result until the end of it.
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

  /** Ends the work that is under way, and what waits behind it. */
  interrupt() {
    this.era++
    for (const giveUp of this.waiting) giveUp(resetError())
  }
}
