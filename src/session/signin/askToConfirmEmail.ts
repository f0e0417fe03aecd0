import { choose, showAlert } from '../../ui'
import { checkConfirmation, replaceOldMail, sendConfirmationMail } from './emailConfirmation'

/**
 * Asks the user to confirm his address; `reason` says what he gets by it. Gives whether it is confirmed by now.
 */
export async function askToConfirmEmail(reason: string): Promise<boolean> {
  void replaceOldMail()
  const answer = await choose(
    'Confirma tu correo',
    `${reason} Abre el enlace que te enviamos y vuelve aquí.`,
    [
      { value: 'check', label: 'Ya lo confirmé' },
      { value: 'send', label: 'Enviar el correo otra vez' },
    ],
  )
  try {
    if (answer === 'check') {
      if (await checkConfirmation()) return true
      await showAlert(
        'Correo sin confirmar',
        'Todavía no abres el enlace del correo. Revisa también el correo no deseado.',
      )
    }
    if (answer === 'send') {
      await sendConfirmationMail()
      await showAlert('Correo enviado', 'Abre el enlace del correo y vuelve aquí.')
    }
  } catch (error) {
    console.warn('[askToConfirmEmail]', error)
    await showAlert('Error', 'No se pudo conectar con el servidor. Revisa tu conexión e intenta de nuevo.')
  }
  return false
}
