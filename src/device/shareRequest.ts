/** The apps that something can be sent to directly. */
export const Social = { WHATSAPP: 'whatsapp', WHATSAPP_BUSINESS: 'whatsappbusiness', SMS: 'sms' } as const

export interface ShareRequest {
  title?: string
  message?: string
  /** The address of a file; an empty one counts as none. */
  url?: string
  urls?: string[]
  /** The name under which others see a single file. */
  filename?: string
  /** Such as "image/png". */
  type?: string
}

/** What has become of something that was to be shared. */
export type Shared = 'sent' | 'saved' | 'copied'

export interface SocialRequest extends ShareRequest {
  social: (typeof Social)[keyof typeof Social]
  /** Opens the chat with this number. */
  whatsAppNumber?: string
  /** The number that an SMS goes to. */
  recipient?: string
}

export const filesOf = ({ url, urls = [] }: ShareRequest): string[] =>
  urls.length > 0 ? urls : url ? [url] : []
