import { db } from '../../../database'
import { queryEmpresa } from '../../../database/records/businessRecords'
import type { Cliente } from '../../../database/tables'
import { openChat } from '../../../device/chat'
import { plainMoney } from '../../../lib/money'
import { whatsAppNumber } from '../../../lib/phone'
import { useActiveStore } from '../../../session/business/useActiveStore'
import { openBusiness } from '../../../session/business/workplace'
import { showAlert } from '../../../ui'

/** Opens the chat with a message. Without a number the user chooses who gets it. */
export async function sendByWhatsApp(
  telefono: string | null | undefined,
  message: string,
  failure: string,
): Promise<void> {
  try {
    await openChat(telefono, message)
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
  const [empresa] = await queryEmpresa(db, openBusiness())
  const shop = empresa?.nombre.trim() || useActiveStore.getState().activeStoreName
  const owed = `tienes una deuda acumulada de ${plainMoney(debt)}${shop ? ` en ${shop}` : ''}`
  const message = `Hola ${nombre}, te recordamos amablemente que ${owed}. ¡Que tengas un excelente día!`
  await sendByWhatsApp(telefono, message, 'No se pudo abrir WhatsApp.')
}
