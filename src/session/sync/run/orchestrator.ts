import { usuarios } from '../../../database/tables'
import { isLocalUser } from '../../business/localUser'
import { leaveDataSet, openDataSet } from '../dataSet/dataSet'
import { noticeAnswered, showNotice } from '../dataSet/dataSetNotice'
import { readDataSet } from '../dataSet/dataSetRow'
import { isInvitationGone } from '../dataSet/sharedAccess'
import { type Device, thisDevice } from '../device'
import { ASKED_AGAIN_AFTER } from '../push/push'
import { describeProblem, isRefusal } from '../syncProblems'
import { useSyncStore } from '../useSyncStore'
import { RunLine } from './runLine'
import { observeSyncChanges, sync } from './sync'
import { isReset } from './turns'

/** Who works in which business. When one of these changes, a new session begins. */
export interface SessionInputs {
  uid: string
  email: string | null
  ownerId: string
  hasInitialSyncCompleted: boolean
}

/** How long a new change waits before it is sent, in ms, together with those saved meanwhile. */
const SEND_AFTER = 300
const RETRY_AFTER = { first: 4000, later: 60_000 }

const progress = useSyncStore.getState

/** Gives a function that begins a session, which decides when to synchronise. That function gives another one to end it. */
export function createOrchestrator(rebuildStock: () => Promise<unknown>, device: Device = thisDevice) {
  const line = new RunLine()
  let opening: Promise<unknown> = Promise.resolve()
  return (inputs: SessionInputs) => {
    const session = new Session(inputs, device, rebuildStock, line)
    // One after the other: the business of an earlier session must not be opened after that of a later one.
    opening = opening.then(() => session.begin())
    return () => session.end()
  }
}

class Session {
  isOpen = true
  private isFirst: boolean
  private retry?: ReturnType<typeof setTimeout>
  private sending?: ReturnType<typeof setTimeout>
  private stops: (() => void)[] = []

  constructor(
    private readonly inputs: SessionInputs,
    private readonly device: Device,
    private readonly rebuildStock: () => Promise<unknown>,
    private readonly line: RunLine,
  ) {
    this.isFirst = !inputs.hasInitialSyncCompleted
  }

  async begin(): Promise<void> {
    if (!this.isOpen) return
    const { ownerId } = this.inputs
    try {
      const unsent = await openDataSet(ownerId, {}, this.device)
      if (unsent) return this.askAboutOtherOwner(unsent)
      // The browser may have thrown the database away, or the user a damaged one.
      if (!this.isFirst && !(await readDataSet(this.device))?.pulledAt) {
        return progress().setInitialSyncCompleted(false)
      }
    } catch (error) {
      if (isReset(error)) return
      console.error('[orchestrator] opening the data set failed:', error)
      progress().setError(describeProblem(error))
      this.retry = setTimeout(() => this.begin(), RETRY_AFTER.first)
      return
    }
    if (!this.isOpen) return
    const request = () => void this.line.request(this)
    this.stops = [
      observeSyncChanges(ownerId, request, this.device),
      this.device.reachability.onReturn(request),
      this.device.database.onWrite(['outbox'], ({ isFromCloud }) => {
        if (!isFromCloud) this.sendSoon()
      }),
    ]
    request()
  }

  end() {
    this.isOpen = false
    clearTimeout(this.retry)
    clearTimeout(this.sending)
    for (const stop of this.stops) stop()
    showNotice(null)
  }

  /** A quiet run shows no progress: it only sends what was just saved. */
  async run(isQuiet: boolean): Promise<void> {
    const { ownerId } = this.inputs
    const { setIsSyncing, setSyncProgress, setSyncStatusMessage } = progress()
    clearTimeout(this.retry)
    if (!isQuiet) {
      setIsSyncing(true)
      setSyncProgress(0)
      setSyncStatusMessage('Conectando con el servidor...')
    }
    try {
      const wasListed = await this.isListed()
      await sync(ownerId, this.device)
      if (wasListed && !(await this.isListed())) return await this.endAccess()
      if (this.isFirst) await this.completeFirstSync()
      if (await this.device.database.refusedCount()) this.requestAfter(ASKED_AGAIN_AFTER, true)
    } catch (error) {
      await this.explain(error)
    } finally {
      if (!isQuiet) setIsSyncing(false)
    }
  }

  private sendSoon() {
    this.sending ??= setTimeout(() => {
      this.sending = undefined
      void this.line.request(this, true)
    }, SEND_AFTER)
  }

  private async completeFirstSync() {
    const { setSyncProgress, setSyncStatusMessage, setInitialSyncCompleted } = progress()
    setSyncProgress(0.8)
    setSyncStatusMessage('Preparando base de datos e inventario...')
    await this.rebuildStock()
    // The user may have signed out meanwhile: then this was not the first synchronisation of the next one.
    if (!this.isOpen || (await readDataSet(this.device))?.ownerId !== this.inputs.ownerId) return
    setSyncProgress(1)
    setSyncStatusMessage('¡Sincronización inicial completada!')
    this.isFirst = false
    setInitialSyncCompleted(true)
  }

  private async explain(error: unknown) {
    if (isReset(error)) return
    console.warn('[orchestrator] the synchronisation failed:', error)
    if (isRefusal(error) && (await this.hasLostInvitation())) return this.endAccess()
    this.requestAfter(this.isFirst ? RETRY_AFTER.first : RETRY_AFTER.later)
  }

  private requestAfter(delay: number, isQuiet = false) {
    if (this.isOpen) this.retry = setTimeout(() => void this.line.request(this, isQuiet), delay)
  }

  private get guestEmail() {
    const { uid, ownerId, email } = this.inputs
    return uid === ownerId ? null : email
  }

  /** Whether the user is among the collaborators of the business, as far as this device knows. */
  private async isListed() {
    if (this.guestEmail === null) return false
    const { db } = this.device.database
    return (await db.select().from(usuarios).where(isLocalUser(this.guestEmail)).limit(1)).length > 0
  }

  private async hasLostInvitation() {
    return this.guestEmail !== null && isInvitationGone(this.inputs.ownerId, this.guestEmail, this.device)
  }

  private async endAccess() {
    if (!this.isOpen) return
    const { ownerId } = this.inputs
    const unsent = await this.device.database.pendingCount()
    // The records go at once, not only when the user has accepted the notice.
    await leaveDataSet({ discard: true }, this.device)
    if (!this.isOpen) return
    this.end()
    showNotice({ kind: 'accessEnded', ownerId, unsent })
  }

  private async askAboutOtherOwner(unsent: number) {
    showNotice({ kind: 'otherOwner', ownerId: this.inputs.ownerId, unsent })
    await noticeAnswered()
    return this.begin()
  }
}
