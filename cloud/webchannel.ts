import { randomUUID } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { type CloudError, toCloudError } from './errors'
import { readText } from './http'

/** What a stream knows of its client. */
export type Client = { authorization?: string; send(message: object): void }
export type Stream = { receive(message: never): void; close(): void }

const KEEP_ALIVE_MS = 30_000
const MESSAGES_PER_FRAME = 500

/**
 * WebChannel, the transport of Firestore's two streams: the client posts its messages and
 * reads the server's from a response that stays open. Every message is kept until the client
 * confirmed it, because a response can break off half-way.
 */
export class Channels {
  private readonly sessions = new Map<string, Session>()
  private readonly timer = setInterval(() => this.keepAlive(), KEEP_ALIVE_MS).unref()

  constructor(private readonly open: (kind: string, client: Client) => Stream) {}

  async handle(kind: string, url: URL, request: IncomingMessage, response: ServerResponse): Promise<void> {
    const body = request.method === 'POST' ? readForm(await readText(request)) : new Map<string, string>()
    response.setHeader('Content-Type', 'text/plain; charset=utf-8')
    response.setHeader('Cache-Control', 'no-store')

    const id = url.searchParams.get('SID')
    if (!id) return this.openSession(kind, body, response)
    const session = this.sessions.get(id)
    // After a restart: the client opens a new session and sends everything again.
    if (!session) return void response.writeHead(400).end('Unknown SID')

    session.confirm(Number(url.searchParams.get('AID') ?? 0))
    if (url.searchParams.get('TYPE') === 'terminate') {
      this.drop(id, session)
      response.end()
    } else if (request.method === 'GET') {
      session.attach(response, url.searchParams.get('CI') === '1')
    } else {
      session.receive(body)
      response.end(frame(session.state))
    }
  }

  closeAll(): void {
    for (const [id, session] of this.sessions) this.drop(id, session)
  }

  stop(): void {
    clearInterval(this.timer)
    this.closeAll()
  }

  private openSession(kind: string, body: Map<string, string>, response: ServerResponse): void {
    const id = randomUUID()
    const authorization = /^Authorization:(.*)$/im.exec(body.get('headers') ?? '')?.[1]?.trim()
    const session = new Session((client) => this.open(kind, { ...client, authorization }))
    this.sessions.set(id, session)
    response.setHeader('X-HTTP-Session-Id', id)
    response.end(frame([[0, ['c', id, '', 8, 12, KEEP_ALIVE_MS]]]))
    session.receive(body)
  }

  private keepAlive(): void {
    for (const [id, session] of this.sessions) if (!session.keepAlive()) this.drop(id, session)
  }

  private drop(id: string, session: Session): void {
    this.sessions.delete(id)
    session.close()
  }
}

class Session {
  private readonly stream: Stream
  private readonly waiting = new Map<number, string>()
  private nextIncoming = 0
  private outgoing: { id: number; text: string }[] = []
  private lastId = 0
  private sentId = 0
  private response?: ServerResponse
  private endsAfterFrame = false
  private isFlushing = false
  private quietTicks = 0
  private hasFailed = false

  constructor(open: (client: Client) => Stream) {
    this.stream = open({ send: (message) => this.send([message]) })
  }

  /** Whether the server can reach the client, the last message's number, and what is unconfirmed. */
  get state(): [number, number, number] {
    return [this.response ? 1 : 0, this.lastId, this.outgoing.length]
  }

  /** Messages are numbered over the whole session; one that is sent twice counts once. */
  receive(body: Map<string, string>): void {
    const offset = Number(body.get('ofs') ?? 0)
    for (let i = 0; i < Number(body.get('count') ?? 0); i++) {
      const message = body.get(`req${i}___data__`)
      if (message && offset + i >= this.nextIncoming) this.waiting.set(offset + i, message)
    }
    for (let message = this.takeNext(); message; message = this.takeNext()) {
      if (this.hasFailed) return
      try {
        this.stream.receive(JSON.parse(message) as never)
      } catch (error) {
        this.fail(toCloudError(error))
      }
    }
  }

  confirm(id: number): void {
    const first = this.outgoing.findIndex((message) => message.id > id)
    this.outgoing = first < 0 ? [] : this.outgoing.slice(first)
  }

  /** A new response takes the place of the old one and gets again what was not confirmed. */
  attach(response: ServerResponse, endsAfterFrame: boolean): void {
    this.response?.end()
    this.response = response
    this.endsAfterFrame = endsAfterFrame
    this.sentId = 0
    this.quietTicks = 0
    response.flushHeaders()
    response.on('close', () => {
      if (this.response === response) this.response = undefined
    })
    this.flush()
  }

  keepAlive(): boolean {
    if (this.response) this.send(['noop'])
    else this.quietTicks++
    return this.quietTicks <= 3
  }

  close(): void {
    this.stream.close()
    this.response?.end()
    this.response = undefined
  }

  private takeNext(): string | undefined {
    const message = this.waiting.get(this.nextIncoming)
    if (message) this.waiting.delete(this.nextIncoming++)
    return message
  }

  private fail({ status, message }: CloudError): void {
    this.hasFailed = true
    this.send([{ error: { status, message } }])
  }

  /** Sends all messages of the same moment together. */
  private send(content: unknown[]): void {
    this.outgoing.push({ id: ++this.lastId, text: JSON.stringify(content) })
    if (this.isFlushing) return
    this.isFlushing = true
    setImmediate(() => {
      this.isFlushing = false
      this.flush()
    })
  }

  private flush(): void {
    const { response } = this
    const unsent = this.outgoing.filter(({ id }) => id > this.sentId)
    if (!response || unsent.length === 0) return
    this.sentId = this.lastId
    for (let i = 0; i < unsent.length; i += MESSAGES_PER_FRAME) {
      const messages = unsent.slice(i, i + MESSAGES_PER_FRAME).map(({ id, text }) => `[${id},${text}]`)
      response.write(framed(`[${messages.join()}]`))
    }
    if (!this.endsAfterFrame) return
    this.response = undefined
    response.end()
  }
}

/** The length counts UTF-16 units: with bytes the client would hang at the first accent. */
const framed = (text: string) => `${text.length}\n${text}`
const frame = (content: unknown) => framed(JSON.stringify(content))

/** URLSearchParams takes several times longer for the megabytes of a large batch. */
function readForm(text: string): Map<string, string> {
  return new Map(
    text.split('&').map((pair) => {
      const end = pair.indexOf('=')
      return [pair.slice(0, end), decodeURIComponent(pair.slice(end + 1).replaceAll('+', ' '))]
    }),
  )
}
