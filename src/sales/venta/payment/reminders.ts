import type { Cliente } from '../../../database/tables'
import { Social, shareSocial } from '../../../device/share'
import { plainMoney } from '../../../lib/money'
import { whatsAppNumber } from '../../../lib/phone'
import { showAlert } from '../../../ui'

/** Opens the chat with a message. Without a number the user chooses who gets it. */
export async function sendByWhatsApp(
  telefono: string | null | undefined,
  message: string,
  failure: string,
): Promise<void> {
  try {
    await shareSocial({ social: Social.WHATSAPP, whatsAppNumber: whatsAppNumber(telefono), message })
  } catch (error) {
    console.warn('[sales] WhatsApp did not open:', error)
    await showAlert('Error', failure)
  }
}

/** Asks a customer for what he owes. */
export async function remindOfDebt(
  { nombre, telefono }: Pick<Cliente, 'nombre'> & Partial<Cliente>,
  debt: number,
): Promise<void> {
  if (!whatsAppNumber(telefono)) {
    return showAlert('Sin teléfono', 'El cliente no tiene teléfono registrado para enviarle el recordatorio.')
  }
  const message = `Hola ${nombre}, te recordamos amablemente que tienes una deuda acumulada de ${plainMoney(debt)} en Quimbo. ¡Que tengas un excelente día!`
  await sendByWhatsApp(telefono, message, 'No se pudo abrir WhatsApp.')
}
