// XMLHttpRequest over fetch, for tests in Node: Firebase's browser build uploads files and
// opens its streams with it, and waits for all the events below.
class XhrOverFetch {
  readyState = 0
  status = 0
  statusText = ''
  response = ''
  responseText = ''
  responseType = ''
  #method = 'GET'
  #url = ''
  #headers = {}
  #responseHeaders = new Headers()
  #abort = new AbortController()
  #listeners = new Map()
  upload = { addEventListener() {}, removeEventListener() {} }

  open(method, url) {
    this.#method = method
    this.#url = url
    this.#moveTo(1)
  }

  setRequestHeader(name, value) {
    this.#headers[name] = value
  }

  getResponseHeader(name) {
    return this.#responseHeaders.get(name)
  }

  getAllResponseHeaders() {
    return [...this.#responseHeaders].map(([name, value]) => `${name}: ${value}\r\n`).join('')
  }

  addEventListener(type, listener) {
    this.#listeners.set(type, [...(this.#listeners.get(type) ?? []), listener])
  }

  removeEventListener(type, listener) {
    this.#listeners.set(
      type,
      (this.#listeners.get(type) ?? []).filter((other) => other !== listener),
    )
  }

  abort() {
    this.#abort.abort()
  }

  async send(body) {
    let outcome = 'load'
    try {
      const answer = await fetch(this.#url, {
        method: this.#method,
        headers: this.#headers,
        body: body ?? undefined,
        signal: this.#abort.signal,
      })
      const bytes = await answer.arrayBuffer()
      this.#responseHeaders = answer.headers
      this.status = answer.status
      this.statusText = answer.statusText
      if (this.responseType === 'arraybuffer') this.response = bytes
      else if (this.responseType === 'blob') this.response = new Blob([bytes])
      else this.response = this.responseText = new TextDecoder().decode(bytes)
    } catch {
      outcome = this.#abort.signal.aborted ? 'abort' : 'error'
    }
    this.#moveTo(4)
    this.#emit(outcome)
    this.#emit('loadend')
  }

  #moveTo(readyState) {
    this.readyState = readyState
    this.#emit('readystatechange')
  }

  #emit(type) {
    const event = { type, target: this }
    this[`on${type}`]?.(event)
    for (const listener of this.#listeners.get(type) ?? []) listener.call(this, event)
  }
}

globalThis.XMLHttpRequest ??= XhrOverFetch
