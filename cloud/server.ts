import { randomBytes } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { type AddressInfo, isIP } from 'node:net'
import { join } from 'node:path'
import { Accounts } from './accounts'
import { sendAppFile } from './appFiles'
import { Auth, AuthError } from './auth'
import { Documents } from './documents'
import { toCloudError } from './errors'
import { Firestore } from './firestore'
import { GoogleAccounts, showChooser } from './google'
import { readText, sendJson } from './http'
import { Log } from './log'
import { Mails } from './mails'
import { showAction, showMails } from './pages'
import { Storage } from './storage'
import { Tokens } from './tokens'
import { Channels } from './webchannel'

export type CloudSettings = {
  /** 0 takes any free port. */
  port: number
  /** Where everything is kept; without it in memory only. */
  folder?: string
  projectId?: string
  /** A built browser app to serve from the same address. */
  app?: string
}

export type Cloud = {
  port: number
  url: string
  mails: Mails
  documents: Documents
  tokens: Tokens
  /** Cuts all connections and answers nobody until `reconnect`, like a lost network. */
  disconnect(): Promise<void>
  reconnect(): Promise<void>
  close(): Promise<void>
}

const ANSWER_HEADERS = [
  'X-HTTP-Session-Id',
  'X-Goog-Upload-URL',
  'X-Goog-Upload-Status',
  'X-Goog-Upload-Size-Received',
  'X-Goog-Upload-Chunk-Granularity',
]

export async function startCloud(settings: CloudSettings): Promise<Cloud> {
  const server = createServer({ keepAliveTimeout: 60_000 })
  const listen = (port: number) =>
    new Promise<void>((resolve, reject) => {
      server.once('error', reject)
      server.listen(port, '127.0.0.1', () => {
        server.off('error', reject)
        resolve()
      })
    })
  // The port comes before the data: while another cloud has the port, it may be writing the same data.
  await listen(settings.port)
  const { port } = server.address() as AddressInfo

  const parts = openParts(settings)
  server.on('request', (request, response) => {
    answer(parts, settings, request, response).catch((error) => sendError(error, response))
  })
  const disconnect = () =>
    new Promise<void>((resolve) => {
      parts.channels.closeAll()
      server.close(() => resolve())
      server.closeAllConnections()
    })
  return {
    port,
    url: `http://127.0.0.1:${port}`,
    mails: parts.mails,
    documents: parts.documents,
    tokens: parts.tokens,
    disconnect,
    reconnect: () => listen(port),
    close: () => {
      parts.channels.stop()
      return disconnect()
    },
  }
}

type Parts = ReturnType<typeof openParts>

function openParts({ folder, projectId = 'demo-quimbo' }: CloudSettings) {
  if (folder) mkdirSync(folder, { recursive: true })
  const file = (name: string) => folder && join(folder, `${name}.jsonl`)
  const secrets = new Log<string>(file('secret'))
  if (!secrets.entries.has('tokens')) secrets.set('tokens', randomBytes(32).toString('base64'))

  const mails = new Mails(file('mails'))
  const tokens = new Tokens(secrets.entries.get('tokens')!)
  const auth = new Auth(projectId, new Accounts(file('accounts')), tokens, mails)
  const documents = new Documents(file('documents'))
  const firestore = new Firestore(documents, auth.findUser)
  return {
    mails,
    documents,
    tokens,
    auth,
    firestore,
    channels: new Channels((kind, client) => firestore.openStream(kind, client)),
    storage: new Storage(folder && join(folder, 'files')),
    google: new GoogleAccounts(file('google')),
  }
}

async function answer(
  { mails, auth, firestore, channels, storage, google }: Parts,
  { app }: CloudSettings,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const url = new URL(request.url ?? '/', `http://${request.headers.host}`)
  const { pathname } = url
  if (!isLocal(request.headers)) return void response.writeHead(403).end()
  allowOtherOrigins(request, response)
  if (request.method === 'OPTIONS') return void response.writeHead(204).end()

  const channel = /^\/google\.firestore\.v1\.Firestore\/(Listen|Write)\/channel$/.exec(pathname)?.[1]
  if (channel) return channels.handle(channel, url, request, response)
  if (pathname.startsWith('/v1/projects/')) return firestore.answer(url, request, response)
  if (pathname.startsWith('/v0/b/')) {
    return storage.answer(url, request, response, () => auth.findUser(request.headers.authorization))
  }

  const method = /^\/identitytoolkit\.googleapis\.com\/v1\/accounts:(\w+)$/.exec(pathname)?.[1]
  if (method) return sendJson(response, await auth.answer(method, JSON.parse(await readText(request))))
  if (pathname === '/securetoken.googleapis.com/v1/token') {
    const form = new URLSearchParams(await readText(request))
    return sendJson(response, auth.refresh(form.get('refresh_token') ?? ''))
  }

  if (pathname === '/ping') return void response.end()
  if (pathname === '/mails') return showMails(mails, response)
  if (pathname === '/__/auth/action') return showAction(auth, url, request, response)
  if (pathname === '/google') return showChooser(response)
  if (pathname === '/google/accounts') return google.answer(request, response)
  if (app) return sendAppFile(app, pathname, response)
  response.writeHead(404).end()
}

/**
 * Whether a request comes from this computer's own pages. Any other page that is open in the browser could write into the
 * cloud, even as an administrator. Its host name may lead here, too, so the host must be local or a bare address.
 */
function isLocal({ origin, host = '' }: IncomingMessage['headers']): boolean {
  const hostname = (url: string) => (URL.canParse(url) ? new URL(url).hostname.replace(/^\[|\]$/g, '') : '')
  const isHere = (name: string) =>
    /^(.+\.)?localhost$|^::1$/.test(name) || (isIP(name) === 4 && name.startsWith('127.'))
  const asked = hostname(`http://${host}`)
  return (isHere(asked) || isIP(asked) > 0) && (origin === undefined || isHere(hostname(origin)))
}

/** The app usually comes from another port. Its streams carry credentials, which rules out `*`. */
function allowOtherOrigins({ headers }: IncomingMessage, response: ServerResponse): void {
  if (!headers.origin) return
  response.setHeader('Access-Control-Allow-Origin', headers.origin)
  response.setHeader('Access-Control-Allow-Credentials', 'true')
  response.setHeader('Vary', 'Origin')
  response.setHeader('Access-Control-Expose-Headers', ANSWER_HEADERS.join(', '))
  response.setHeader('Access-Control-Allow-Methods', 'GET, POST, PUT, PATCH, DELETE')
  response.setHeader('Access-Control-Allow-Headers', headers['access-control-request-headers'] ?? '')
  response.setHeader('Access-Control-Max-Age', '7200')
}

function sendError(error: unknown, response: ServerResponse): void {
  if (response.headersSent) return void response.end()
  const { http, message, status } =
    error instanceof AuthError
      ? { http: 400, message: error.message, status: undefined }
      : toCloudError(error)
  sendJson(response, { error: { code: http, message, status } }, http)
}
