import { Log } from './log'

type Mail = { to: string; subject: string; text: string; link: string; sentAt: number }

const TEXTS = {
  resetPassword: {
    subject: 'Restablece tu contraseña de Quimbo',
    text: 'Abre este enlace para elegir una contraseña nueva:',
  },
  verifyEmail: {
    subject: 'Confirma tu correo para Quimbo',
    text: 'Con este enlace confirmas que la cuenta de Quimbo con este correo es tuya. Quien la creó verá entonces los negocios que compartan contigo. Si no fuiste tú, no lo abras: quizá alguien más usó tu correo.',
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
