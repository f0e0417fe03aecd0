import { Linking } from 'react-native'
import type { Cliente } from '../../database/tables'
import { openChat } from '../../device/chat'
import { showAlert } from '../../ui'

type Contact = Pick<Cliente, 'email' | 'telefono'>

export async function sendEmail({ email }: Contact): Promise<void> {
  if (!email) return showAlert('Sin email', 'Este cliente no tiene un email registrado.')
  // Some mail apps don't decode "%40" to "@".
  await attempt(() => Linking.openURL(`mailto:${encodeURIComponent(email).replace('%40', '@')}`))
}

const withPhone =
  (reach: (phone: string) => Promise<unknown>) =>
  async ({ telefono }: Contact) => {
    if (!telefono) return showAlert('Sin teléfono', 'Este cliente no tiene un teléfono registrado.')
    await attempt(() => reach(telefono))
  }

export const sendSMS = withPhone((phone) => Linking.openURL(`sms:${dialled(phone)}`))
export const call = withPhone((phone) => Linking.openURL(`tel:${dialled(phone)}`))
export const openWhatsApp = withPhone((phone) => openChat(phone))

const dialled = (phone: string) => (phone.trim().startsWith('+') ? '+' : '') + phone.replace(/\D/g, '')

async function attempt(reach: () => Promise<unknown>) {
  try {
    await reach()
  } catch (error) {
    console.warn('[clientes] no app opens the link:', error)
  }
}
