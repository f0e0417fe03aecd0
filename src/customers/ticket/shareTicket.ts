import type { RefObject } from 'react'
import type { View } from 'react-native'
import { captureComponent } from '../../device/captureComponent'
import { printPage } from '../../device/print'
import { formatDay } from '../../lib/dates'
import { escapeHtml } from '../../lib/html'
import { shareFile } from '../../session/files/shareFile'

/** Shares the picture of a ticket or receipt with other apps. `name` is the customer's. */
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

/** Opens the browser's print dialog with the ticket's picture, for browsers that can't share files. */
export async function printTicket(ticket: RefObject<View | null>, title: string): Promise<void> {
  const picture = await captureComponent(ticket)
  if (!picture) return
  await printPage(`<title>${escapeHtml(title)}</title><img src="${picture}" style="${ONE_SHEET}" />`)
}

/** Keeps a long receipt on one sheet of A4 or letter paper: browsers begin a new one for a picture that doesn't fit. */
const ONE_SHEET = 'display: block; max-width: min(420px, 100%); max-height: 24cm'

export const ticketMessage = (name: string) => `Ticket de pago - ${name}`

/** How many letters of the customer's name the file name holds: phones refuse very long ones. */
const LONGEST_NAME = 60

/** "ticket_Hugo_Paz_14-3-2026_512.png" */
export function ticketFilename(name: string, now: number, documentNumber?: number | null): string {
  const letters = name
    .replace(/[\s/\\]+/g, '_')
    // Invisible letters, and those with a meaning in paths.
    .replace(/[\p{C}:*?"<>|%#]/gu, '')
  const parts = [
    'ticket',
    [...letters].slice(0, LONGEST_NAME).join(''),
    formatDay(now).replaceAll('/', '-'),
    ...(documentNumber ? [documentNumber] : []),
  ]
  return `${parts.join('_')}.png`
}
