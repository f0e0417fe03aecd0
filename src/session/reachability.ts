import { disableNetwork, enableNetwork, type Firestore } from 'firebase/firestore'

/** The orchestrator knows by either of the two phrases that waiting is enough. */
export const offlineError = (what = 'No se pudo leer la nube, solo el') =>
  new Error(`${what} cache local de Firestore (dispositivo offline o reconectando).`)

export const isOffline = (error: unknown) =>
  /cache local de Firestore|dispositivo offline o reconectando/.test(String(error))

/** Time for an answer, in ms; on a slow line it grows with the answers that came late. */
const PATIENCE = 2000
const ASK_AFTER = 800
const ASK_AGAIN_AFTER = 2000
const GIVE_UP_AFTER = 10_000
const STUCK_AFTER = 20_000

/**
 * Knows within 3 seconds whether the cloud can be reached, which the Firebase SDK notices only after 6 to 40, and makes
 * the SDK connect at once when the cloud is back.
 */
export class Reachability {
  private patience = PATIENCE
  private isLost = false
  private isClosed = false
  private readonly listeners = new Set<() => void>()

  constructor(private readonly firestore: Firestore) {}

  /** The cloud's own time, whatever the clock of this device says. Fails when the cloud can't be reached. */
  async cloudTime(): Promise<number> {
    const answer = await within(this.patience, this.ask()).catch((): typeof LATE => LATE)
    if (answer !== LATE) return answer
    void this.watch()
    throw offlineError()
  }

  /** Waits for the SDK, but only as long as the cloud is there. */
  async whileReachable<T>(work: Promise<T>): Promise<T> {
    const since = Date.now()
    while (Date.now() - since < STUCK_AFTER) {
      const result = await within(ASK_AFTER, work).catch((error) => this.explain(error))
      if (result !== LATE) return result
      await this.cloudTime()
    }
    // The cloud answers and the SDK doesn't: it still waits on a connection that died with the last network.
    await this.comeBack()
    throw offlineError()
  }

  /** Calls back each time the cloud can be reached again. */
  onReturn(listener: () => void): () => void {
    this.listeners.add(listener)
    return () => {
      this.listeners.delete(listener)
    }
  }

  close() {
    this.isClosed = true
  }

  private async ask(): Promise<number> {
    const askedAt = Date.now()
    const time = await askTime(this.firestore)
    this.patience = Math.min(Math.max(PATIENCE, 2 * (Date.now() - askedAt)), GIVE_UP_AFTER)
    if (this.isLost) await this.comeBack()
    return time
  }

  /** Asks until an answer comes, never waiting for one question before the next. */
  private async watch() {
    if (this.isLost) return
    this.isLost = true
    while (this.isLost && !this.isClosed) {
      this.ask().catch(() => {})
      await new Promise((resolve) => setTimeout(resolve, ASK_AGAIN_AFTER))
    }
  }

  /** The SDK has noticed by itself. It may be wrong by now, so the cloud is asked. */
  private explain(error: { code?: string }): never {
    if (error.code !== 'unavailable') throw error
    void this.watch()
    throw offlineError()
  }

  private async comeBack() {
    this.isLost = false
    await disableNetwork(this.firestore)
    await enableNetwork(this.firestore)
    for (const listener of [...this.listeners]) listener()
  }
}

const LATE: unique symbol = Symbol('late')

async function within<T>(ms: number, work: Promise<T>): Promise<T | typeof LATE> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<typeof LATE>((resolve) => {
    timer = setTimeout(resolve, ms, LATE)
  })
  try {
    return await Promise.race([work, late])
  } finally {
    clearTimeout(timer)
  }
}

interface FirestoreSettings {
  settings: { host: string; ssl: boolean }
  databaseId: { projectId: string; database: string }
}

/** One public document, read past the SDK: the answer carries the cloud's time, whether the document exists or not. */
async function askTime(firestore: Firestore): Promise<number> {
  const { settings, databaseId } = firestore.toJSON() as FirestoreSettings
  const documents = `projects/${databaseId.projectId}/databases/${databaseId.database}/documents`
  const abort = new AbortController()
  const timer = setTimeout(() => abort.abort(), GIVE_UP_AFTER)
  try {
    const answer = await fetch(
      `http${settings.ssl ? 's' : ''}://${settings.host}/v1/${documents}:batchGet?key=${firestore.app.options.apiKey}`,
      {
        method: 'POST',
        // Without this the browser would ask for permission first, in a request of its own.
        headers: { 'Content-Type': 'text/plain' },
        body: JSON.stringify({ documents: [`${documents}/config/app_version`] }),
        signal: abort.signal,
      },
    )
    const [document] = [await answer.json()].flat()
    // Access rules that refuse the document still let the answer through.
    return Date.parse(document.readTime ?? answer.headers.get('date')) || Date.now()
  } finally {
    clearTimeout(timer)
  }
}
