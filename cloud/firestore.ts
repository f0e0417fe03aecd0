import type { IncomingMessage, ServerResponse } from 'node:http'
import { Access } from './access'
import type { Documents } from './documents'
import { CloudError, denied, invalid } from './errors'
import { readText, sendJson } from './http'
import { checkQuery } from './indexes'
import { ListenStream } from './listen'
import { documentPathOf } from './names'
import { parseQuery, type Query, type StructuredQuery } from './query'
import type { User } from './rules'
import type { Client, Stream } from './webchannel'
import { applyWrites, type Write } from './write'

/** Who sends the request; fails on a token that isn't ours or is too old. */
type FindUser = (authorization?: string) => User

export class Firestore {
  constructor(
    private readonly documents: Documents,
    private readonly findUser: FindUser,
  ) {}

  /** The two streams of a client. A bad token shows at its first message, where it can be told. */
  openStream(kind: string, { authorization, send }: Client): Stream {
    let stream: Stream | undefined
    const open = () => {
      const access = new Access(this.documents, this.findUser(authorization))
      return kind === 'Listen' ? new ListenStream(access, send) : new WriteStream(access, send)
    }
    return {
      receive: (message) => {
        stream ??= open()
        stream.receive(message)
      },
      close: () => stream?.close(),
    }
  }

  /** What the SDK asks outside its streams: transactions and counts. */
  async answer(url: URL, request: IncomingMessage, response: ServerResponse): Promise<void> {
    const [, parent = '', method] = /^\/v1\/(.*):(\w+)$/.exec(decodeURIComponent(url.pathname)) ?? []
    const access = new Access(this.documents, this.findUser(request.headers.authorization))
    const body = JSON.parse(await readText(request))
    if (method === 'commit') sendJson(response, commit(access, body.writes))
    else if (method === 'batchGet') sendJson(response, getAll(access, body.documents))
    else if (method === 'runAggregationQuery') {
      sendJson(response, count(access, parent, body.structuredAggregationQuery))
    } else throw new CloudError('UNIMPLEMENTED', `The local cloud doesn't know "${method}".`)
  }
}

function getAll(access: Access, names: string[]) {
  const readTime = access.documents.nextTime()
  access.documents.reads += names.length
  return names.map((name) => {
    const path = documentPathOf(name)
    if (!access.canGet(path)) throw denied()
    const document = access.documents.get(path)
    if (!document) return { missing: name, readTime }
    const { fields, createTime, updateTime } = document
    return { found: { name, fields, createTime, updateTime }, readTime }
  })
}

function count(
  access: Access,
  parent: string,
  query: { structuredQuery: StructuredQuery; aggregations: { alias: string; count?: object }[] },
) {
  const parsed: Query = parseQuery(parent, query.structuredQuery)
  checkQuery(parsed)
  if (!access.canList(parsed)) throw denied()
  const { length } = access.documents.find(parsed)
  access.documents.reads += Math.max(1, Math.ceil(length / 1000))
  const total = { integerValue: String(length) }
  if (!query.aggregations.every(({ count }) => count)) throw invalid('The local cloud only counts.')
  const aggregateFields = Object.fromEntries(query.aggregations.map(({ alias }) => [alias, total]))
  return [{ result: { aggregateFields }, readTime: access.documents.nextTime() }]
}

const commit = (access: Access, writes: Write[] = []) =>
  applyWrites(access.documents, writes, (method, change) => access.checkWrite(method, change))

type WriteMessage = { database?: string; writes?: Write[] }

/** Takes batches one after the other. A refused one ends the stream; the client goes on in a new one. */
class WriteStream implements Stream {
  private token = 0

  constructor(
    private readonly access: Access,
    private readonly send: (message: object) => void,
  ) {}

  receive({ writes }: WriteMessage): void {
    const result = writes ? commit(this.access, writes) : { streamId: 'writes' }
    this.send({ streamToken: Buffer.from(String(this.token++)).toString('base64'), ...result })
  }

  close(): void {}
}
