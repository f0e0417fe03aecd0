import { Linking, Platform } from 'react-native'
import { whatsAppNumber } from '../lib/phone'

/**
 * Opens WhatsApp, whichever of the two the phone has, in the chat with a number. Without one people choose who gets the
 * message. Fails where no app takes it. Files go by `shareSocial`.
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
