/*
 * Keeps the cloud's accounts in a log by uid, and hashes and checks their passwords with scrypt.
 * New and changed accounts are both saved whole, and a search by email or Google id goes through
 * all entries. Emails are looked up in lowercase, so callers must store them that way and check
 * for duplicates themselves.
 */
import { randomBytes, randomInt, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { Log } from './log'

export type Account = {
  uid: string
  email?: string
  isConfirmed: boolean
  /** Salt and hash; missing for who signs in with Google only. */
  password?: { salt: string; hash: string }
  name?: string
  photoUrl?: string
  googleId?: string
  createdAt: number
  lastLoginAt: number
  /** Older tokens are invalid: the time, in seconds, when the password was last changed. */
  validSince: number
}

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789'
const derive = promisify<string, string, number, Buffer>(scrypt)

export class Accounts {
  private readonly log: Log<Account>

  constructor(file?: string) {
    this.log = new Log(file)
  }

  get(uid: string): Account | undefined {
    return this.log.entries.get(uid)
  }

  findByEmail(email: string): Account | undefined {
    return [...this.log.entries.values()].find((account) => account.email === email.toLowerCase())
  }

  findByGoogleId(googleId: string): Account | undefined {
    return [...this.log.entries.values()].find((account) => account.googleId === googleId)
  }

  /**
   * The details come last and replace the defaults; with none, the account is anonymous.
   * `validSince` is rounded down to whole seconds, so a token signed in the same second isn't
   * older than it.
   */
  create(details: Partial<Account>): Account {
    const now = Date.now()
    return this.save({
      uid: Array.from({ length: 28 }, () => LETTERS[randomInt(LETTERS.length)]).join(''),
      isConfirmed: false,
      createdAt: now,
      lastLoginAt: now,
      validSince: Math.floor(now / 1000),
      ...details,
    })
  }

  /**
   * The uid must exist. A change to `undefined` overwrites the old value, which is how a password
   * is removed.
   */
  update(uid: string, changes: Partial<Account>): Account {
    return this.save({ ...this.get(uid)!, ...changes })
  }

  delete(uid: string): void {
    this.log.write([[uid, null]])
  }

  private save(account: Account): Account {
    this.log.set(account.uid, account)
    return account
  }
}

export async function hashPassword(password: string): Promise<Account['password']> {
  const salt = randomBytes(16).toString('base64')
  return { salt, hash: (await derive(password, salt, 32)).toString('base64') }
}

/**
 * The salt goes into scrypt as its base64 text, as in `hashPassword`. Both must also derive 32
 * bytes, since `timingSafeEqual` throws for different lengths.
 */
export async function isPassword(account: Account, password: string): Promise<boolean> {
  if (!account.password) return false
  const { salt, hash } = account.password
  return timingSafeEqual(await derive(password, salt, 32), Buffer.from(hash, 'base64'))
}
