interface Runner {
  isOpen: boolean
  run(isQuiet: boolean): Promise<void>
}

/** Lets one run follow the other. All requests during a run become one more run, of the runner that asked last. */
export class RunLine {
  private isRunning = false
  private next?: { runner: Runner; isQuiet: boolean }

  async request(runner: Runner, isQuiet = false): Promise<void> {
    if (this.isRunning) {
      const isLouder = this.next?.runner === runner && !this.next.isQuiet
      this.next = { runner, isQuiet: isQuiet && !isLouder }
      return
    }
    this.isRunning = true
    try {
      if (runner.isOpen) await runner.run(isQuiet)
    } catch (error) {
      console.error('[runLine]', error)
    }
    this.isRunning = false
    const { next } = this
    this.next = undefined
    if (next) void this.request(next.runner, next.isQuiet)
  }
}
