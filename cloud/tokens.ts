import { createHmac, timingSafeEqual } from 'node:crypto'

type Claims = Record<string, unknown>

const encode = (content: Claims) => Buffer.from(JSON.stringify(content)).toString('base64url')

/** Signed texts with an end: id tokens, refresh tokens and the codes in mails. */
export class Tokens {
  /** Milliseconds by which the clock here is ahead of this computer's. */
  ahead = 0

  constructor(private readonly secret: string) {}

  private readonly now = () => Date.now() + this.ahead

  sign(claims: Claims, seconds: number): string {
    const now = Math.floor(this.now() / 1000)
    const content = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode({ iat: now, exp: now + seconds, ...claims })}`
    return `${content}.${this.signature(content)}`
  }

  /** The claims, or nothing if the token isn't ours or is over. */
  read(token = ''): Claims | undefined {
    const end = token.lastIndexOf('.')
    const expected = Buffer.from(this.signature(token.slice(0, Math.max(end, 0))))
    const given = Buffer.from(token.slice(end + 1))
    if (end < 0 || given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined
    const claims = readClaims(token)
    return Number(claims.exp) > this.now() / 1000 ? claims : undefined
  }

  private signature(content: string): string {
    return createHmac('sha256', this.secret).update(content).digest('base64url')
  }
}

/** Without looking at the signature. */
export const readClaims = (token: string): Claims =>
  JSON.parse(Buffer.from(token.split('.')[1] ?? '', 'base64url').toString('utf8'))
