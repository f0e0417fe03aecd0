import { Linking, Platform } from 'react-native'
import { whatsAppNumber } from '../lib/phone'

/**
 * Opens WhatsApp or WhatsApp Business in the chat with a number. Without a number people choose who gets the message.
 * Fails if neither app is installed. For files there is `shareSocial`.
 */
export async function openChat(telefono: string | null | undefined, message = ''): Promise<void> {
  const phone = whatsAppNumber(telefono)
  const text = message && `text=${encodeURIComponent(message)}`
  // Browsers may have no app for WhatsApp's own links.
  const link =
    Platform.OS === 'web'
      ? `https://wa.me/${phone}${text && `?${text}`}`
      : `whatsapp://send?${[phone && `phone=${phone}`, text].filter(Boolean).join('&')}`
  await Linking.openURL(link)
}
