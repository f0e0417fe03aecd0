import type { RefObject } from 'react'
import type { View } from 'react-native'
import { captureComponent } from '../../device/captureComponent'
import { printPage } from '../../device/print'
import { formatDay } from '../../lib/dates'
import { escapeHtml } from '../../lib/html'
import { shareFile } from '../../session/files/shareFile'

/** Offers the picture of a ticket or receipt to other apps. `name` is the customer's. */
export async function shareTicket(
  ticket: RefObject<View | null>,
  name: string,
  documentNumber?: number | null,
): Promise<void> {
  const picture = await captureComponent(ticket)
  if (!picture) return
  const filename = ticketFilename(name, Date.now(), documentNumber)
  await shareFile(picture, 'Compartir Ticket de Pago', ticketMessage(name), filename)
}

/** Its picture on paper, or in a PDF: what a browser offers that can't hand it to other apps. */
export async function printTicket(ticket: RefObject<View | null>, title: string): Promise<void> {
  const picture = await captureComponent(ticket)
  if (!picture) return
  await printPage(`<title>${escapeHtml(title)}</title><img src="${picture}" style="width: 420px" />`)
}

export const ticketMessage = (name: string) => `Ticket de pago - ${name}`

/** Long names would make files that no phone can store. */
const LONGEST_NAME = 60

/** "ticket_Hugo_Paz_14-3-2026_512.png" */
export function ticketFilename(name: string, now: number, documentNumber?: number | null): string {
  const letters = name
    .replace(/[\s/\\]+/g, '_')
    // What can't be seen or means something in a path.
    .replace(/[\p{C}:*?"<>|%#]/gu, '')
  const parts = [
    'ticket',
    [...letters].slice(0, LONGEST_NAME).join(''),
    formatDay(now).replaceAll('/', '-'),
    ...(documentNumber ? [documentNumber] : []),
  ]
  return `${parts.join('_')}.png`
}
