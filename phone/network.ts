import type { Realm } from './realm'

/** The app was built for a cloud on this port; each run has one on a port of its own. */
const BUILT_FOR = ':9199'

type Pairs = [name: string, value: string][]
interface Body {
  string?: string
  base64?: string
}

/** React Native's XMLHttpRequest, which the SDK of Firebase listens with. */
export function xhr(realm: Realm, port: number) {
  const open = new Map<number, AbortController>()
  const tell = (event: string, ...facts: unknown[]) => realm.emit(event, facts)
  return {
    async sendRequest(
      ...[method, url, id, headers, data, , isIncremental]: [
        string,
        string,
        number,
        Pairs,
        Body,
        string,
        boolean,
      ]
    ) {
      const control = new AbortController()
      open.set(id, control)
      try {
        const body = data?.string ?? (data?.base64 && Buffer.from(data.base64, 'base64'))
        const answer = await fetch(url.replace(BUILT_FOR, `:${port}`), {
          method,
          headers: Object.fromEntries(headers),
          signal: control.signal,
          body: body || undefined,
        })
        tell('didReceiveNetworkResponse', id, answer.status, Object.fromEntries(answer.headers), url)
        const decoder = new TextDecoder()
        let text = ''
        let size = 0
        for await (const part of answer.body ?? []) {
          size += part.length
          const piece = decoder.decode(part, { stream: true })
          if (isIncremental) tell('didReceiveNetworkIncrementalData', id, piece, size, -1)
          else text += piece
        }
        if (!isIncremental) tell('didReceiveNetworkData', id, text)
        tell('didCompleteNetworkResponse', id, null, false)
      } catch (error) {
        if (!control.signal.aborted) tell('didCompleteNetworkResponse', id, String(error), false)
      }
      open.delete(id)
    },
    abortRequest: (id: number) => open.get(id)?.abort(),
  }
}

/** The native half of Expo's `fetch`. */
export function expoFetch(realm: Realm, port: number) {
  class NativeResponse extends realm.SharedObject {
    status = 0
    url = ''
    statusText = ''
    redirected = false
    _rawHeaders: Pairs = []
    body = new Uint8Array()
    async startStreaming() {
      return realm.bytes(this.body)
    }
    cancelStreaming() {}
    async text() {
      return new TextDecoder().decode(this.body)
    }
    async arrayBuffer() {
      return realm.bytes(this.body).buffer
    }
  }
  class NativeRequest extends realm.SharedObject {
    constructor(private readonly response: NativeResponse) {
      super()
    }
    private readonly control = new AbortController()
    async start(url: string, { headers, method }: { headers: Pairs; method: string }, body?: Uint8Array) {
      const answer = await fetch(url.replace(BUILT_FOR, `:${port}`), {
        method,
        headers: Object.fromEntries(headers),
        signal: this.control.signal,
        body: body && Buffer.from(body),
      })
      const { status, statusText } = answer
      Object.assign(this.response, { status, statusText, url, _rawHeaders: [...answer.headers] })
      this.response.body = new Uint8Array(await answer.arrayBuffer())
    }
    cancel() {
      this.control.abort()
    }
  }
  return { NativeRequest, NativeResponse }
}
