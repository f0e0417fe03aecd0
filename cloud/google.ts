import { randomInt } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { readText, sendJson, sendPage } from './http'
import { Log } from './log'

type GoogleAccount = { sub: string; email: string; email_verified: true; name: string }

/** Stands in for Google's own sign-in: test accounts, each with an id token for `signInWithCredential`. */
export class GoogleAccounts {
  private readonly log: Log<GoogleAccount>

  constructor(file?: string) {
    this.log = new Log(file)
  }

  async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (request.method !== 'POST') {
      return sendJson(response, [...this.log.entries.values()].map(withToken))
    }
    const { email, name } = JSON.parse(await readText(request)) as { email: string; name: string }
    const known = [...this.log.entries.values()].find((account) => account.email === email)
    const sub = known?.sub ?? String(randomInt(2 ** 47))
    const account: GoogleAccount = { sub, email, email_verified: true, name }
    this.log.set(sub, account)
    sendJson(response, withToken(account))
  }
}

const withToken = (account: GoogleAccount) => ({ ...account, idToken: JSON.stringify(account) })

/**
 * A window for the app to open. It posts `{ idToken }` back to the page that opened it, whose
 * origin stands behind `?origin=`.
 */
export function showChooser(response: ServerResponse): void {
  sendPage(
    response,
    'Elige una cuenta de Google',
    `<p>Son cuentas de prueba de esta computadora.</p>
<div id="accounts"></div>
<form>
<input name="name" placeholder="Nombre" required>
<input name="email" type="email" placeholder="Correo" required>
<button>Crear cuenta</button>
</form>
<script>
  const origin = new URLSearchParams(location.search).get('origin') ?? location.origin
  const choose = ({ idToken }) => {
    window.opener.postMessage({ idToken }, origin)
    window.close()
  }
  fetch('/google/accounts').then((answer) => answer.json()).then((accounts) => {
    for (const account of accounts) {
      const button = document.createElement('button')
      button.textContent = account.name + ' (' + account.email + ')'
      button.onclick = () => choose(account)
      document.getElementById('accounts').append(button)
    }
  })
  document.querySelector('form').onsubmit = async (event) => {
    event.preventDefault()
    const details = Object.fromEntries(new FormData(event.target))
    const answer = await fetch('/google/accounts', { method: 'POST', body: JSON.stringify(details) })
    choose(await answer.json())
  }
</script>`,
  )
}
