import { Linking, Platform } from 'react-native'
import type { Cliente } from '../../database/tables'
import { whatsAppNumber } from '../../lib/phone'
import { showAlert } from '../../ui'

type Contact = Pick<Cliente, 'email' | 'telefono'>

/** Browsers may have no app for WhatsApp's own links. */
const CHAT = Platform.OS === 'web' ? 'https://wa.me/' : 'whatsapp://send?phone='

export async function sendEmail({ email }: Contact): Promise<void> {
  if (!email) return showAlert('Sin email', 'Este cliente no tiene un email registrado.')
  // Some apps know the address only by its sign.
  await open(`mailto:${encodeURIComponent(email).replace('%40', '@')}`)
}

const withPhone =
  (linkTo: (phone: string) => string) =>
  async ({ telefono }: Contact) => {
    if (!telefono) return showAlert('Sin teléfono', 'Este cliente no tiene un teléfono registrado.')
    await open(linkTo(telefono))
  }

export const sendSMS = withPhone((phone) => `sms:${dialled(phone)}`)
export const call = withPhone((phone) => `tel:${dialled(phone)}`)
export const openWhatsApp = withPhone((phone) => CHAT + whatsAppNumber(phone))

const dialled = (phone: string) => (phone.trim().startsWith('+') ? '+' : '') + phone.replace(/\D/g, '')

async function open(link: string) {
  try {
    await Linking.openURL(link)
  } catch (error) {
    console.warn('[clientes] no app opens the link:', error)
  }
}
