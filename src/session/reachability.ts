import {
  disableNetwork,
  enableNetwork,
  type Firestore,
  getDocsFromServer,
  type Query,
  type QuerySnapshot,
} from 'firebase/firestore'

/** The orchestrator knows by either of the two phrases that waiting is enough. */
export const offlineError = (what = 'No se pudo leer la nube, solo el') =>
  new Error(`${what} cache local de Firestore (dispositivo offline o reconectando).`)

export const isOffline = (error: unknown) =>
  /cache local de Firestore|dispositivo offline o reconectando/.test(String(error))

const ASK_AFTER = 800
const ASK_AGAIN_AFTER = 2000
/** Time for an answer, in ms: several times what the last ones took. */
const PATIENCE = { least: 2000, most: 10_000 }
/** So long the SDK may be silent after it was heard, and so long at first: its connection may be dead. */
const SILENCE = { known: 20_000, first: 3000 }
const CALM = 10_000

/**
 * Knows within 3 seconds whether the cloud can be reached, which the Firebase SDK notices only after 6 to 40, and makes
 * the SDK connect at once when the cloud is back.
 */
export class Reachability {
  private latency = 0
  private isLost = false
  private cameBackAt = 0
  /** When the SDK last answered. A connection that was never used is new. */
  private heardAt = Number.POSITIVE_INFINITY
  private isClosed = false
  private checking?: Promise<unknown>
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
    for (;;) {
      const result = await within(ASK_AFTER, work).catch((error) => this.explain(error))
      if (result !== LATE) return result
      await this.check()
    }
  }

  /** The documents as they are in the cloud. */
  async read(records: Query): Promise<QuerySnapshot> {
    const answer = this.whileReachable(getDocsFromServer(records))
    for (;;) {
      const result = await within(Math.max(SILENCE.first, 5 * this.latency), answer)
      if (result !== LATE) {
        this.heardAt = Date.now()
        return result
      }
      if (Date.now() - this.heardAt > SILENCE.known) break
    }
    // The cloud answers and the SDK doesn't: it still waits on a connection that died with the last network, or pauses
    // before it tries again.
    answer.catch(() => {})
    await this.comeBack()
    throw offlineError()
  }

  /** The SDK says that it has lost the cloud: from now on we ask for it, and are back sooner. */
  suspect() {
    // It says so too when it is told to connect anew: then it needs no other push.
    if (Date.now() - this.cameBackAt > CALM) void this.watch()
    else this.check().catch(() => {})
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

  /** All who wait at the same time ask once. */
  private check() {
    this.checking ??= this.cloudTime().finally(() => {
      this.checking = undefined
    })
    return this.checking
  }

  private get patience() {
    return Math.min(Math.max(PATIENCE.least, 3 * this.latency), PATIENCE.most)
  }

  private async ask(): Promise<number> {
    const askedAt = Date.now()
    const time = await askTime(this.firestore)
    // One quick answer doesn't make a slow line fast.
    this.latency = Math.max(Date.now() - askedAt, this.latency / 2)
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

  /** The SDK has noticed by itself, or the line was too slow for it. It may be wrong by now, so the cloud is asked. */
  private explain(error: { code?: string }): never {
    if (error.code !== 'unavailable' && error.code !== 'deadline-exceeded') throw error
    this.suspect()
    throw offlineError()
  }

  private async comeBack() {
    this.isLost = false
    this.cameBackAt = Date.now()
    this.heardAt = this.cameBackAt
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
  const timer = setTimeout(() => abort.abort(), PATIENCE.most)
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
    const time = Date.parse(document.readTime ?? answer.headers.get('date'))
    // By the clock of this device changes of others could be missed for good.
    if (!time) throw new Error('The cloud does not tell its time')
    return time
  } finally {
    clearTimeout(timer)
  }
}
