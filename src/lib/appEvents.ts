/** What happened, for whoever listens elsewhere in the app, with what each event tells. */
interface AppEvents {
  /** The id of a new product. */
  onProductCreated: string
  /** For people: by how much a shift that is already cut would have brought in more or less. */
  onClosedShiftChanged: string
  /** Why a page can't be drawn. */
  onPageFailed: unknown
}

const listeners = new Map<keyof AppEvents, Set<(value: never) => void>>()

export function emit<Name extends keyof AppEvents>(name: Name, value: AppEvents[Name]) {
  for (const listener of [...(listeners.get(name) ?? [])])
    (listener as (value: AppEvents[Name]) => void)(value)
}

/** Calls the listener at each event of this name, until the returned function is called. */
export function listen<Name extends keyof AppEvents>(name: Name, listener: (value: AppEvents[Name]) => void) {
  const all = listeners.get(name) ?? new Set()
  listeners.set(name, all.add(listener))
  return () => {
    all.delete(listener)
  }
}
