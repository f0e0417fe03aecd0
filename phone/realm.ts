import { createContext, runInContext } from 'node:vm'

type Work = (...args: unknown[]) => unknown

/** Where the app's script runs: an engine with nothing around it, neither a browser nor Node. */
export type Realm = ReturnType<typeof createRealm>

/** `onError` hears of whatever nobody catches there. */
export function createRealm(onError: (error: unknown) => void) {
  const context = createContext({})
  // biome-ignore lint/suspicious/noExplicitAny: whatever the app's script finds or leaves there
  const global: Record<string, any> = runInContext('globalThis', context)

  const timer =
    (start: typeof setTimeout | typeof setInterval) =>
    (work: Work, ms?: number, ...args: unknown[]) =>
      Number(
        start(() => {
          try {
            work(...args)
          } catch (error) {
            onError(error)
          }
        }, ms),
      )
  const later = timer(setTimeout)
  Object.assign(global, {
    setTimeout: later,
    setInterval: timer(setInterval),
    clearTimeout,
    clearInterval,
    requestAnimationFrame: (work: Work) => later(() => work(Date.now()), 16),
    cancelAnimationFrame: clearTimeout,
    TextEncoder,
    atob,
    btoa,
  })

  class EventEmitter {
    private readonly heard = new Map<string, Set<Work>>()
    addListener(name: string, listener: Work) {
      this.heard.set(name, (this.heard.get(name) ?? new Set()).add(listener))
      return { remove: () => this.removeListener(name, listener) }
    }
    removeListener(name: string, listener: Work) {
      this.heard.get(name)?.delete(listener)
    }
    removeAllListeners(name: string) {
      this.heard.delete(name)
    }
    emit(name: string, ...args: unknown[]) {
      for (const listener of [...(this.heard.get(name) ?? [])]) listener(...args)
    }
    listenerCount(name: string) {
      return this.heard.get(name)?.size ?? 0
    }
  }
  class SharedObject extends EventEmitter {
    release() {}
  }

  /** The modules of the script that the native side calls, by their names. */
  const callable = new Map<string, () => Record<string, Work>>()
  return {
    context,
    global,
    later,
    callable,
    EventEmitter,
    SharedObject,
    emit: (event: string, facts: unknown[]) =>
      void later(() => callable.get('RCTDeviceEventEmitter')!().emit!(event, facts)),
    /** Copies an object into the script's own engine: some libraries refuse objects that come from another one. */
    adopt: (facts: object): object => global.JSON.parse(JSON.stringify(facts)),
    bytes: (content: Uint8Array): Uint8Array => global.Uint8Array.from(content),
  }
}
