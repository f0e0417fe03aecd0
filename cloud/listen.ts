import type { Access } from './access'
import { type Change, collectionOf, type Document } from './documents'
import { type CloudError, denied, toCloudError } from './errors'
import { checkQuery } from './indexes'
import { documentPathOf, nameOf } from './names'
import { isResult, parseQuery, type Query, type StructuredQuery } from './query'
import type { Stream } from './webchannel'

type TargetId = number
export type ListenMessage = {
  database: string
  addTarget?: {
    targetId: TargetId
    documents?: { documents: string[] }
    query?: { parent: string; structuredQuery: StructuredQuery }
    resumeToken?: string
    readTime?: string
  }
  removeTarget?: TargetId
}

/** One document or one query that a client watches, with the paths of what it was sent. */
type Target = { path?: string; query?: Query; sent: Set<string> }

/** Answers reads and keeps them up to date until the client removes them. */
export class ListenStream implements Stream {
  private readonly targets = new Map<TargetId, Target>()
  private readonly stopWatching: () => void
  private database = ''

  constructor(
    private readonly access: Access,
    private readonly send: (message: object) => void,
  ) {
    this.stopWatching = access.documents.onCommit((changes, time) => this.update(changes, time))
  }

  receive({ database, addTarget, removeTarget }: ListenMessage): void {
    this.database = database
    if (addTarget) {
      try {
        this.add(addTarget)
      } catch (error) {
        this.refuse(addTarget.targetId, toCloudError(error))
      }
    }
    if (removeTarget !== undefined) {
      this.targets.delete(removeTarget)
      this.sendTargetChange('REMOVE', [removeTarget])
    }
  }

  close(): void {
    this.stopWatching()
  }

  private add({
    targetId,
    documents,
    query,
    resumeToken,
    readTime,
  }: NonNullable<ListenMessage['addTarget']>) {
    const target: Target = { sent: new Set() }
    if (query) {
      target.query = parseQuery(query.parent, query.structuredQuery)
      checkQuery(target.query)
    } else target.path = documentPathOf(documents?.documents[0] ?? '')
    this.checkAccess(target)

    this.targets.set(targetId, target)
    const time = this.access.documents.nextTime()
    this.sendTargetChange('ADD', [targetId])
    // RESET makes a returning client drop its old result: documents that left it meanwhile would stay there.
    if (resumeToken || readTime) this.sendTargetChange('RESET', [targetId])
    for (const document of this.resultOf(target)) this.sendDocument(targetId, target, document)
    if (target.sent.size === 0) this.access.documents.reads++
    if (target.path && target.sent.size === 0) this.sendGone('documentDelete', targetId, target.path, time)
    this.sendTargetChange('CURRENT', [targetId], time)
    this.sendSnapshot(time)
  }

  private update(changes: Change[], time: string): void {
    if (this.targets.size === 0) return
    const rulesMayDiffer = changes.some(({ path }) => path.startsWith('invitations/'))
    for (const [id, target] of this.targets) {
      try {
        if (rulesMayDiffer) this.checkAccess(target)
        this.updateTarget(id, target, changes, time)
      } catch (error) {
        this.refuse(id, toCloudError(error))
      }
    }
    this.sendSnapshot(time)
  }

  private updateTarget(id: TargetId, target: Target, changes: Change[], time: string): void {
    const { query, path } = target
    const touched = changes.filter((change) =>
      query ? collectionOf(change.path) === query.collection : change.path === path,
    )
    if (touched.length === 0) return
    if (path) this.checkAccess(target)

    // A limited result can change through a document that was not part of it.
    const limited =
      query && Number.isFinite(query.limit) && new Map(this.resultOf(target).map((one) => [one.path, one]))
    const isInResult = (document: Document) =>
      limited ? limited.has(document.path) : !query || isResult(query, document)

    for (const change of touched) {
      if (change.after && isInResult(change.after)) this.sendDocument(id, target, change.after)
      else if (target.sent.delete(change.path)) {
        this.sendGone(change.after ? 'documentRemove' : 'documentDelete', id, change.path, time)
      }
    }
    if (!limited) return
    for (const known of target.sent) {
      if (!limited.has(known)) {
        target.sent.delete(known)
        this.sendGone('documentRemove', id, known, time)
      }
    }
    for (const document of limited.values()) {
      if (!target.sent.has(document.path)) this.sendDocument(id, target, document)
    }
  }

  private resultOf({ query, path }: Target): Document[] {
    if (query) return this.access.documents.find(query)
    const document = this.access.documents.get(path!)
    return document ? [document] : []
  }

  private checkAccess({ query, path }: Target): void {
    if (!(query ? this.access.canList(query) : this.access.canGet(path!))) throw denied()
  }

  private sendDocument(targetId: TargetId, target: Target, { path, ...document }: Document): void {
    target.sent.add(path)
    this.access.documents.reads++
    this.send({
      documentChange: { document: { name: nameOf(this.database, path), ...document }, targetIds: [targetId] },
    })
  }

  private sendGone(
    kind: 'documentRemove' | 'documentDelete',
    targetId: TargetId,
    path: string,
    time: string,
  ) {
    this.send({
      [kind]: { document: nameOf(this.database, path), readTime: time, removedTargetIds: [targetId] },
    })
  }

  private refuse(targetId: TargetId, { code, message }: CloudError): void {
    this.targets.delete(targetId)
    this.send({
      targetChange: { targetChangeType: 'REMOVE', targetIds: [targetId], cause: { code, message } },
    })
  }

  /** Without target ids: all of them are complete up to this time, so the client shows its results. */
  private sendSnapshot(time: string): void {
    this.sendTargetChange('NO_CHANGE', [], time)
  }

  private sendTargetChange(targetChangeType: string, targetIds: TargetId[], readTime?: string): void {
    const state = readTime && { readTime, resumeToken: Buffer.from(readTime).toString('base64') }
    this.send({ targetChange: { targetChangeType, targetIds, ...state } })
  }
}
