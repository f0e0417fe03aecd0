import { Log } from './log'
import { type Filter, inOrder, matches, type Order, type Query, readQuery, valueAt } from './query'
import type { Fields } from './values'

/** `path` is the name without the database: `things/x1`. Never changed in place. */
export type Document = { path: string; fields: Fields; createTime: string; updateTime: string }
export type Change = { path: string; before?: Document; after?: Document }

const VIEWS = 100

export const collectionOf = (path: string) => path.slice(0, path.lastIndexOf('/'))

export class Documents {
  private readonly log: Log<Document>
  private readonly collections = new Map<string, Collection>()
  private readonly listeners = new Set<(changes: Change[], time: string) => void>()
  private lastTime = ''
  /** How many reads Firestore would charge for: documents sent, and answers without any. */
  reads = 0
  /** Milliseconds by which its time is ahead of this computer's. */
  ahead = 0

  constructor(file?: string) {
    this.log = new Log(file)
    for (const document of this.log.entries.values()) {
      this.collection(document.path).update({ path: document.path, after: document })
      if (document.updateTime > this.lastTime) this.lastTime = document.updateTime
    }
  }

  get(path: string): Document | undefined {
    return this.log.entries.get(path)
  }

  find(query: Query): Document[] {
    return this.collections.get(query.collection)?.find(query) ?? []
  }

  /** A new time for each commit and answer, in microseconds. It always rises, even when the clock goes back. */
  nextTime(): string {
    const now = new Date(Date.now() + this.ahead).toISOString().replace('Z', '000Z')
    this.lastTime = now > this.lastTime ? now : oneLater(this.lastTime)
    return this.lastTime
  }

  commit(changes: Change[], time: string): void {
    this.log.write(changes.map(({ path, after }) => [path, after ?? null]))
    for (const change of changes) this.collection(change.path).update(change)
    for (const listener of this.listeners) listener(changes, time)
  }

  onCommit(listener: (changes: Change[], time: string) => void): () => void {
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  private collection(path: string): Collection {
    const name = collectionOf(path)
    const collection = this.collections.get(name) ?? new Collection()
    this.collections.set(name, collection)
    return collection
  }
}

function oneLater(time: string): string {
  const next = Number(time.slice(20, 26)) + 1
  if (next < 1_000_000) return `${time.slice(0, 20)}${String(next).padStart(6, '0')}Z`
  return new Date(Date.parse(`${time.slice(0, 19)}Z`) + 1000).toISOString().replace('Z', '000Z')
}

/**
 * Documents with a sorted view for each combination of equalities and order that was asked
 * for, so that the next page of a large result costs no new sorting.
 */
class Collection {
  private readonly documents = new Map<string, Document>()
  private readonly views = new Map<string, View>()

  update({ path, after }: Change): void {
    if (after) this.documents.set(path, after)
    else this.documents.delete(path)
    for (const view of this.views.values()) view.stale.add(path)
  }

  find(query: Query): Document[] {
    return readQuery(query, this.sorted(query))
  }

  private sorted({ filters, order }: Query): Document[] {
    const equalities = filters.filter(({ op }) => op === 'EQUAL')
    const key = JSON.stringify([equalities, order])
    const view = this.views.get(key) ?? new View(equalities, order, this.documents.values())
    // Views are kept in the order of their last use, and the oldest one is dropped.
    this.views.delete(key)
    this.views.set(key, view)
    if (this.views.size > VIEWS) this.views.delete(this.views.keys().next().value!)
    return view.refresh(this.documents)
  }
}

class View {
  readonly stale = new Set<string>()
  private sorted: Document[]

  constructor(
    private readonly equalities: Filter[],
    private readonly order: Order[],
    documents: Iterable<Document>,
  ) {
    this.sorted = [...documents].filter((document) => this.holds(document)).sort(inOrder(order))
  }

  /** Two sorted runs one after the other are merged by `sort` in a single pass. */
  refresh(documents: Map<string, Document>): Document[] {
    if (this.stale.size > 0) {
      const fresh = [...this.stale].flatMap((path) => documents.get(path) ?? [])
      const compare = inOrder(this.order)
      this.sorted = this.sorted
        .filter(({ path }) => !this.stale.has(path))
        .concat(fresh.filter((document) => this.holds(document)).sort(compare))
        .sort(compare)
      this.stale.clear()
    }
    return this.sorted
  }

  private holds(document: Document): boolean {
    return matches(document, this.equalities) && this.order.every(({ field }) => valueAt(document, field))
  }
}
