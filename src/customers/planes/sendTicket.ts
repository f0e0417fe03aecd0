import type { RefObject } from 'react'
import type { View } from 'react-native'
import { captureComponent } from '../../device/captureComponent'
import { Social, shareSocial } from '../../device/share'
import { whatsAppNumber } from '../../lib/phone'
import { showAlert } from '../../ui'
import { ticketMessage } from '../ticket/shareTicket'

interface Addressee {
  clienteNombre: string
  clienteTelefono: string
}

const cleanPhoneNumber = (phone: string) => phone.replace(/[^\d+]/g, '')

const hasPhone = ({ clienteTelefono }: Addressee) => {
  if (/\d/.test(clienteTelefono)) return true
  void showAlert('Error', 'El cliente no tiene un número de teléfono válido.')
  return false
}

/** Sends the ticket into the customer's chat, from the WhatsApp that shops use if the phone has it. */
export async function handleWhatsApp(ticket: RefObject<View | null>, cliente: Addressee): Promise<void> {
  if (!hasPhone(cliente)) return
  const url = await captureComponent(ticket)
  if (!url) return showAlert('Error', 'No se pudo generar la imagen del ticket.')
  const request = {
    url,
    title: 'Compartir por WhatsApp',
    whatsAppNumber: whatsAppNumber(cliente.clienteTelefono, '521'),
    filename: 'ticket',
    message: ticketMessage(cliente.clienteNombre),
    type: 'image/png',
  }
  try {
    await shareSocial({ ...request, social: Social.WHATSAPP_BUSINESS }).catch(() =>
      shareSocial({ ...request, social: Social.WHATSAPP }),
    )
  } catch (error) {
    console.warn('[planes] WhatsApp took no ticket:', error)
    await showAlert('Error', 'No se pudo abrir WhatsApp. Verifica que esté instalado.')
  }
}

/** Opens an SMS with the ticket's picture. If that can't be made, the message is sent without it. */
export async function handleSMS(ticket: RefObject<View | null>, cliente: Addressee): Promise<void> {
  if (!hasPhone(cliente)) return
  const url = await captureComponent(ticket)
  try {
    await shareSocial({
      social: Social.SMS,
      url: url ?? '',
      recipient: cleanPhoneNumber(cliente.clienteTelefono),
      message: ticketMessage(cliente.clienteNombre),
      type: 'image/png',
    })
  } catch (error) {
    console.warn('[planes] no app took the message:', error)
  }
}
