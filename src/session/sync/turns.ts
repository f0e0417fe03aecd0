const RESET = 'Sync aborted because database was reset'

/** The records went away on purpose: nothing is wrong, and there is nothing to try again. */
export const resetError = () => new Error(RESET)

export const isReset = (error: unknown) => String(error).includes(RESET)

/** Work that must not overlap: one after the other, in the order asked for. */
export class Turns {
  private last: Promise<unknown> = Promise.resolve()
  private era = 0
  private stop = () => {}

  /** `interrupted` fails when the work is no longer wanted: whatever it waits for should race it. */
  take<T>(work: (interrupted: Promise<never>) => Promise<T>): Promise<T> {
    const { era } = this
    const turn = this.last.then(() => {
      if (era !== this.era) throw resetError()
      const interrupted = new Promise<never>((_, reject) => {
        this.stop = () => reject(resetError())
      })
      interrupted.catch(() => {})
      return work(interrupted)
    })
    this.last = turn.catch(() => {})
    return turn
  }

  /** Ends the work that is under way, and what waits behind it. */
  interrupt() {
    this.era++
    this.stop()
  }
}
