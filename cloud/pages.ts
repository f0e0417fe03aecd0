import type { IncomingMessage, ServerResponse } from 'node:http'
import { type Auth, AuthError } from './auth'
import { escapeHtml, readText, sendPage } from './http'
import type { Mails } from './mails'

/** The mails that a Firebase project would have sent. */
export function showMails(mails: Mails, response: ServerResponse): void {
  const articles = mails.all.map(
    ({ to, subject, text, link, sentAt }) => `<article>
<h2>${escapeHtml(subject)}</h2>
<p>Para ${escapeHtml(to)}, ${new Date(sentAt).toLocaleString('es-MX')}</p>
<p>${text}<br><a href="${escapeHtml(link)}">${escapeHtml(subject)}</a></p>
</article>`,
  )
  sendPage(response, 'Correos', articles.join('\n') || '<p>Todavía no hay correos.</p>')
}

/** Where the links in mails lead: confirms an address, or asks for a new password and sets it. */
export async function showAction(
  auth: Auth,
  url: URL,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const code = url.searchParams.get('oobCode') ?? ''
  try {
    if (url.searchParams.get('mode') === 'verifyEmail') {
      const { email = '' } = auth.confirmEmail(code)
      return sendPage(
        response,
        'Correo confirmado',
        `<p>${escapeHtml(email)} quedó confirmado. Vuelve a la app.</p>`,
      )
    }
    if (request.method === 'POST') {
      const password = new URLSearchParams(await readText(request)).get('password') ?? ''
      await auth.resetPassword(code, password)
      return sendPage(response, 'Contraseña cambiada', '<p>Ya puedes iniciar sesión en la app.</p>')
    }
    const { email = '' } = await auth.resetPassword(code)
    sendPage(
      response,
      'Contraseña nueva',
      `<form method="post">
<p>Elige una contraseña nueva para ${escapeHtml(email)}.</p>
<input type="password" name="password" minlength="6" autocomplete="new-password" required autofocus aria-label="Contraseña nueva">
<button>Guardar</button>
</form>`,
    )
  } catch (error) {
    if (!(error instanceof AuthError)) throw error
    sendPage(response, 'El enlace ya no sirve', '<p>Pide otro correo en la app.</p>', 400)
  }
}
