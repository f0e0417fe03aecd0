import { Linking } from 'react-native'
import { copyText } from './clipboard'
import { readBlob } from './files.web'
import { filesOf, type Shared, type ShareRequest, Social, type SocialRequest } from './shareRequest'

export { Social }

/** Whether the browser can share files. Most browsers on computers can only save them. */
export const canShareFiles = () =>
  !!navigator.canShare?.({ files: [new File([''], 'ticket.png', { type: 'image/png' })] })

async function load(address: string, filename = 'quimbo'): Promise<File> {
  const content = await readBlob(address)
  const ending = `.${content.type.split('/')[1]}`
  const name = /\.\w+$/.test(filename) ? filename : filename + ending
  return new File([content], name, { type: content.type })
}

function save(file: File) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = file.name
  link.click()
  // Later, because the browser may still be reading the file.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}

/** Opens the system's share sheet. Without one it saves the files, or copies the message if there are no files. */
export async function shareOpen(options: ShareRequest): Promise<Shared> {
  const { title, message, filename, ...request } = options
  const files = await Promise.all(filesOf(request).map((address) => load(address, filename)))
  const data = { title, text: message, ...(files.length > 0 && { files }) }
  if (navigator.canShare?.(data)) {
    try {
      await navigator.share(data)
      return 'sent'
    } catch (error) {
      if ((error as Error).name === 'AbortError') return 'sent'
      // Browsers refuse this if the user's tap was too long ago. Then the files are saved instead.
    }
  }
  files.forEach(save)
  if (files.length || !message) return 'saved'
  await copyText(message)
  return 'copied'
}

/** Opens the chat with the message. A link can't carry files: they are saved, to be attached by hand. */
export async function shareSocial(request: SocialRequest): Promise<void> {
  const { social, message = '', whatsAppNumber = '', recipient = '', filename } = request
  const files = await Promise.all(filesOf(request).map((address) => load(address, filename)))
  files.forEach(save)
  const text = encodeURIComponent(message)
  await Linking.openURL(
    social === Social.SMS ? `sms:${recipient}?body=${text}` : `https://wa.me/${whatsAppNumber}?text=${text}`,
  )
}
