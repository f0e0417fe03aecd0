import { Log } from './log'

type Mail = { to: string; subject: string; text: string; link: string; sentAt: number }

const TEXTS = {
  resetPassword: {
    subject: 'Restablece tu contraseña de Quimbo',
    text: 'Abre este enlace para elegir una contraseña nueva:',
  },
  verifyEmail: {
    subject: 'Confirma tu correo para Quimbo',
    text: 'Abre este enlace para confirmar tu dirección de correo:',
  },
}

/** What Firebase would send by mail. */
export class Mails {
  private readonly log: Log<Mail>

  constructor(file?: string) {
    this.log = new Log(file)
  }

  send(to: string, mode: keyof typeof TEXTS, code: string): void {
    const link = `/__/auth/action?${new URLSearchParams({ mode, oobCode: code })}`
    this.log.set(String(this.log.entries.size), { to, ...TEXTS[mode], link, sentAt: Date.now() })
  }

  /** The newest first. */
  get all(): Mail[] {
    return [...this.log.entries.values()].reverse()
  }
}
