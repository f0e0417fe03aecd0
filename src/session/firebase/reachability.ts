import type { Firestore } from 'firebase/firestore'
import { knownDifference, steadyNow } from '../../database/cloud/cloudClock'
import { LATE, within } from '../../lib/within'
import { reconnect } from './firebase'
import { type Answer, type Readable, readFromServer } from './readFromServer'

/** An error that `isOffline` recognises: waiting for a connection is enough. */
export const offlineError = (what = 'No se pudo leer la nube, solo el') =>
  new Error(`${what} cache local de Firestore (dispositivo offline o reconectando).`)

export const isOffline = (error: unknown) =>
  /cache local de Firestore|dispositivo offline o reconectando/.test(String(error))

/** The cloud can be reached, but doesn't answer: perhaps its free quota of the day is used up. */
export class SilentCloud extends Error {}

const ASK_AFTER = 800
const ASK_AGAIN_AFTER = 2000
/** Time for an answer, in ms: on a slow line several times what the last ones took. */
const PATIENCE = { least: 2000, most: 10_000 }
/** So long the SDK may be silent while the cloud answers. */
const SILENCE = 3000
/** When all that was asked has stayed without an answer for so long, none will come. */
const HOPELESS = 30_000
/** Characters that the slowest line sends in a millisecond. */
const SLOWEST = 5
/** For so long after a reconnection the SDK may report a lost cloud only because of that, in ms. */
const CALM = 10_000

/**
 * Finds out within 3 seconds whether the cloud can be reached, for which the Firebase SDK takes 6 to 40, and makes the SDK
 * connect at once when the cloud is back.
 */
export class Reachability {
  /** What the answers since the start tell of the clocks. */
  private measuredDifference?: number
  private latency = 0
  /** How many characters are being sent at the moment. */
  private leaving = 0
  private isLost = false
  private isClosed = false
  private checking?: Promise<unknown>
  /** When the SDK last answered or was told to connect anew (`steadyNow`), and how long it may be silent from then on. */
  private heardAt = 0
  private answeredAt = 0
  private silence = SILENCE
  private connectedAt = Number.NEGATIVE_INFINITY
  private readonly listeners = new Set<() => void>()

  constructor(private readonly firestore: Firestore) {}

  /** How far the cloud's clock is ahead of this device's, in ms: before the first answer as it was at the last start. */
  get clockDifference(): number {
    return this.measuredDifference ?? knownDifference()
  }

  /** The cloud's own time, whatever the clock of this device says. Fails when the cloud can't be reached. */
  async cloudTime(): Promise<number> {
    // On its way the question waits behind what is being sent.
    const usual = Math.max(PATIENCE.least, 5 * this.latency, this.leaving / SLOWEST)
    const patience = Math.min(usual, PATIENCE.most)
    const answer = await within(patience, this.ask()).catch((error): typeof LATE => {
      if (error instanceof SilentCloud) throw error
      return LATE
    })
    if (answer !== LATE) return answer
    void this.watch()
    throw offlineError()
  }

  /** Waits for the SDK, but only as long as the cloud is there. */
  private async whileReachable<T>(work: Promise<T>, whenLate?: () => Promise<void>): Promise<T> {
    for (;;) {
      const result = await within(ASK_AFTER, work).catch((error) => this.explain(error))
      if (result !== LATE) return result
      await this.check()
      await whenLate?.()
    }
  }

  /** Waits for the answer to a write: a connection that died may keep it for ever. Long ones need time on slow lines. */
  async write<T>(work: Promise<T>, characters = 0): Promise<T> {
    const until = steadyNow() + HOPELESS + characters / SLOWEST
    this.leaving += characters
    try {
      return await this.whileReachable(work, async () => {
        if (steadyNow() > until) throw new SilentCloud()
      })
    } finally {
      this.leaving -= characters
    }
  }

  /** The documents as they are in the cloud. */
  async read<Records extends Readable>(records: Records): Promise<Answer<Records>> {
    const { snapshot, stop } = readFromServer(records)
    const since = steadyNow()
    try {
      const answer = await this.whileReachable(snapshot, () => this.wake(since))
      this.heardAt = steadyNow()
      this.answeredAt = this.heardAt
      // The next answer may be as long.
      this.silence = Math.max(SILENCE, 2 * (this.heardAt - since))
      return answer
    } finally {
      stop()
    }
  }

  /** Call this when the SDK reports a lost cloud: checks it, and notices its return sooner than the SDK. */
  suspect() {
    // Right after a reconnection that report means little, and one question is enough.
    if (steadyNow() - this.connectedAt > CALM) void this.watch()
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

  /** Asks for the cloud. Callers at the same time share one question. */
  private check() {
    this.checking ??= this.cloudTime().finally(() => {
      this.checking = undefined
    })
    return this.checking
  }

  private async ask(): Promise<number> {
    const askedAt = Date.now()
    const time = await askTime(this.firestore)
    const answeredAt = Date.now()
    this.compareClocks(time, askedAt, answeredAt)
    // After a slow answer it falls only gradually: one quick answer doesn't make a slow line fast.
    this.latency = Math.max(answeredAt - askedAt, this.latency / 2)
    if (this.isLost) await this.comeBack()
    return time
  }

  /** Keeps the known difference unless it is impossible: the cloud read its clock between question and answer. */
  private compareClocks(time: number, askedAt: number, answeredAt: number) {
    const known = this.clockDifference
    const isPossible = time - answeredAt <= known && known <= time - askedAt
    this.measuredDifference = isPossible ? known : time - (askedAt + answeredAt) / 2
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

  /** Turns the SDK's errors of a lost connection into ours, and checks whether they are true. */
  private explain(error: { code?: string }): never {
    if (error.code !== 'unavailable' && error.code !== 'deadline-exceeded') throw error
    this.suspect()
    throw offlineError()
  }

  /**
   * Makes the SDK connect anew when the cloud answers and the SDK doesn't: it may still wait on a connection that died with
   * the last network, or pause before it tries again. Or the answer is long and the line slow: then it must be left alone.
   */
  private async wake(since: number) {
    const connectedFor = steadyNow() - this.connectedAt
    if (steadyNow() - Math.max(since, this.answeredAt) > HOPELESS) {
      // What is left of a long answer would hold up the next ones. Others may have given up at the same time.
      if (connectedFor > SILENCE) await this.connect()
      throw new SilentCloud()
    }
    // A second time would only make a long answer begin again.
    if (connectedFor < HOPELESS) return
    if (steadyNow() - Math.max(since, this.heardAt) < Math.max(this.silence, 5 * this.latency)) return
    await this.connect()
  }

  private async comeBack() {
    this.isLost = false
    await this.connect()
    for (const listener of [...this.listeners]) listener()
  }

  private async connect() {
    this.connectedAt = steadyNow()
    this.heardAt = this.connectedAt
    await reconnect(this.firestore)
  }
}

interface FirestoreSettings {
  settings: { host: string; ssl: boolean }
  databaseId: { projectId: string; database: string }
}

/** The cloud's time, from a request for a public document without the SDK. The document needn't exist. */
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
    // The quota is used up.
    if (answer.status === 429) throw new SilentCloud()
    const [document] = [await answer.json()].flat()
    const time = Date.parse(document.readTime ?? answer.headers.get('date'))
    // By the clock of this device changes of others could be missed for good.
    if (!time) throw new Error('The cloud does not tell its time')
    return time
  } finally {
    clearTimeout(timer)
  }
}
