/*
 * Answers the account requests of the Firebase SDK: signing up and in, changing a profile, sending
 * mails and renewing sessions. Id tokens, refresh tokens and the codes in mails are all signed by
 * the same `Tokens` and told apart by their claims: `user_id`, `refreshes` or `codeFor`. Ways to
 * sign in end in `startSession`, while requests of a signed-in user begin with `accountOf`. A new
 * password moves the account's `validSince` forward, which ends its older sessions.
 */
import { type Account, type Accounts, hashPassword, isPassword } from './accounts'
import { CloudError } from './errors'
import type { Mails } from './mails'
import type { User } from './rules'
import { readClaims, type Tokens } from './tokens'

type Request = Record<string, string | undefined>

/**
 * Lifetimes of tokens are in seconds, unlike the milliseconds of `Date.now()`.
 */
const HOUR = 3600
const YEARS = 10 * 365 * 24 * HOUR

/** Firebase Authentication's own codes; the SDK turns them into `auth/…`. */
export class AuthError extends Error {}

export class Auth {
  constructor(
    private readonly projectId: string,
    private readonly accounts: Accounts,
    private readonly tokens: Tokens,
    private readonly mails: Mails,
  ) {}

  /**
   * Being async, it turns errors thrown by the synchronous methods into rejections too. An
   * `update` with a code comes from a confirmation link and needs no id token; other updates do.
   */
  async answer(method: string, request: Request): Promise<object> {
    switch (method) {
      case 'signUp':
        return this.signUp(request)
      case 'signInWithPassword':
        return this.signInWithPassword(request)
      case 'signInWithIdp':
        return this.signInWithGoogle(request)
      case 'lookup':
        return { users: [this.describe(this.accountOf(request.idToken))] }
      case 'update':
        return request.oobCode ? this.confirmEmail(request.oobCode) : this.update(request)
      case 'sendOobCode':
        return this.sendMail(request)
      case 'resetPassword':
        return this.resetPassword(request.oobCode, request.newPassword)
      case 'delete':
        this.accounts.delete(this.accountOf(request.idToken).uid)
        return {}
      default:
        throw new AuthError(`The local cloud doesn't know "accounts:${method}".`)
    }
  }

  /** Gives a new id token. TOKEN_EXPIRED signs the user out: after another error his writes would wait for ever. */
  refresh(refreshToken?: string): object {
    const claims = this.tokens.read(refreshToken)
    // A missing claim becomes the text "undefined", which is no account's uid. An id token or a
    // mail's code sent here therefore ends in TOKEN_EXPIRED as well.
    const account = this.accounts.get(String(claims?.refreshes))
    if (!account || Number(claims?.iat) < account.validSince) throw new AuthError('TOKEN_EXPIRED')
    // The new session keeps the provider of the first sign-in. This answer needs other field names
    // than the one to a sign-in, hence the renaming.
    const { idToken, ...session } = this.startSession(account, String(claims?.provider))
    return {
      id_token: idToken,
      access_token: idToken,
      refresh_token: session.refreshToken,
      expires_in: session.expiresIn,
      token_type: 'Bearer',
      user_id: account.uid,
      project_id: this.projectId,
    }
  }

  /** Reads `Bearer …` and, from Storage, `Firebase …`. `owner` is the SDK's word for an administrator. */
  findUser = (authorization?: string): User => {
    const token = authorization?.replace(/^(Bearer|Firebase) /, '')
    // No token means a visitor who isn't signed in, which the rules may still allow. An unreadable
    // token throws instead of counting as a visitor.
    if (!token) return null
    if (token === 'owner') return 'admin'
    const claims = this.tokens.read(token)
    // Refresh tokens and codes from mails are readable too, but they have no `user_id` and are
    // refused here.
    if (!claims?.user_id) throw new CloudError('UNAUTHENTICATED', 'The id token is invalid or has expired.')
    return {
      uid: String(claims.user_id),
      email: claims.email as string | undefined,
      isConfirmed: claims.email_verified === true,
    }
  }

  confirmEmail(code: string): { email?: string } {
    const { account } = this.readCode(code, 'VERIFY_EMAIL')
    this.accounts.update(account.uid, { isConfirmed: true })
    return { email: account.email }
  }

  /** Sets a new password, or without one only tells whose code it is. */
  async resetPassword(code = '', password?: string): Promise<{ email?: string; requestType: string }> {
    // Without a password any type of code is accepted, so that a page can first show whose it is.
    const { account, requestType } = this.readCode(code, password ? 'PASSWORD_RESET' : undefined)
    if (password) {
      // Whoever has the code has received the mail, so the address counts as confirmed too. A
      // password that is too short throws before the update, and the code remains usable.
      this.accounts.update(account.uid, { ...(await newPassword(password)), isConfirmed: true })
    }
    return { email: account.email, requestType }
  }

  private async signUp({ email, password }: Request): Promise<object> {
    const kind = 'identitytoolkit#SignupNewUserResponse'
    // Signing up without an address creates an anonymous account.
    if (!email) return { kind, ...this.startSession(this.accounts.create({}), 'anonymous') }
    this.checkNewEmail(email)
    const secret = await newPassword(password)
    // Checked again because hashing takes a while, and another request may have taken the address
    // meanwhile. Nothing is awaited between this check and `create`, so no other can slip in.
    this.checkNewEmail(email)
    const account = this.accounts.create({ email: email.toLowerCase(), ...secret })
    return { kind, ...this.startSession(account, 'password') }
  }

  private async signInWithPassword({ email = '', password }: Request): Promise<object> {
    const account = this.accounts.findByEmail(email)
    if (!account) throw new AuthError('EMAIL_NOT_FOUND')
    if (!password) throw new AuthError('MISSING_PASSWORD')
    if (!(await isPassword(account, password))) throw new AuthError('INVALID_PASSWORD')
    const session = this.startSession(account, 'password')
    return { ...session, displayName: account.name, registered: true }
  }

  private signInWithGoogle({ postBody }: Request): object {
    const form = new URLSearchParams(postBody)
    const idToken = form.get('id_token') ?? ''
    if (form.get('providerId') !== 'google.com' || !idToken) throw new AuthError('INVALID_IDP_RESPONSE')
    const google = idToken.startsWith('{') ? JSON.parse(idToken) : readClaims(idToken)
    const email = String(google.email).toLowerCase()

    // The Google id goes first, since it still finds the account after its address has changed.
    // The address links an account that hasn't used Google before.
    const known = this.accounts.findByGoogleId(google.sub) ?? this.accounts.findByEmail(email)
    const linked = { googleId: google.sub, isConfirmed: true }
    // Who signed up with this address and never confirmed it may be somebody else: his password and sessions end.
    const alone = { ...linked, password: undefined, validSince: Math.floor(Date.now() / 1000) }
    // A confirmed account keeps its password and sessions and just gains the Google id. The
    // session below is signed after `validSince` is set, so it stays valid. Name and photo are
    // taken from Google only for a new account.
    const account = known
      ? this.accounts.update(known.uid, known.isConfirmed ? linked : alone)
      : this.accounts.create({ ...linked, email, name: google.name, photoUrl: google.picture })
    return {
      ...this.startSession(account, 'google.com'),
      providerId: 'google.com',
      federatedId: `https://accounts.google.com/${google.sub}`,
      rawUserInfo: JSON.stringify(google),
      emailVerified: true,
      displayName: account.name,
      photoUrl: account.photoUrl,
      isNewUser: !known,
    }
  }

  private async update(request: Request & { deleteAttribute?: string[] }): Promise<object> {
    const account = this.accountOf(request.idToken)
    const changes: Partial<Account> = {}
    // Compared with `undefined` so that an empty text still counts as a change. Deletions come
    // afterwards and win if a request has both.
    if (request.displayName !== undefined) changes.name = request.displayName
    if (request.photoUrl !== undefined) changes.photoUrl = request.photoUrl
    if (request.deleteAttribute?.includes('DISPLAY_NAME')) changes.name = undefined
    if (request.deleteAttribute?.includes('PHOTO_URL')) changes.photoUrl = undefined
    // Sending the same address again, even in other capitals, doesn't undo its confirmation.
    if (request.email && request.email.toLowerCase() !== account.email) {
      this.checkNewEmail(request.email)
      Object.assign(changes, { email: request.email.toLowerCase(), isConfirmed: false })
    }
    // This also sets `validSince`, so tokens from earlier seconds stop working and the caller
    // needs the new session below.
    if (request.password) Object.assign(changes, await newPassword(request.password))
    const changed = this.accounts.update(account.uid, changes)
    const session = request.returnSecureToken ? this.startSession(changed, 'password') : {}
    return { ...this.describe(changed), ...session }
  }

  private sendMail({ requestType, email, idToken }: Request): object {
    const isReset = requestType === 'PASSWORD_RESET'
    // Who has forgotten the password can't be signed in, so a reset goes by address; a
    // confirmation goes by id token.
    const account = isReset ? this.accounts.findByEmail(email ?? '') : this.accountOf(idToken)
    if (!account?.email) throw new AuthError('EMAIL_NOT_FOUND')
    // The salt ties a reset code to the present password. For an account without one it is missing
    // on both sides, which also matches, so a user of Google alone can set a first password.
    const code = this.tokens.sign(
      { requestType, codeFor: account.uid, email: account.email, salt: account.password?.salt },
      HOUR,
    )
    this.mails.send(account.email, isReset ? 'resetPassword' : 'verifyEmail', code)
    return { email: account.email }
  }

  /** Checks a code from a mail. It is valid for one new password, and only while the account has the same address. */
  private readCode(code: string, wanted?: string): { account: Account; requestType: string } {
    const claims = this.tokens.read(code)
    const account = this.accounts.get(String(claims?.codeFor))
    const requestType = String(claims?.requestType)
    // Each new password gets a new random salt, so a used code no longer matches, nor do other
    // reset codes sent before the change. Confirmation codes don't depend on the salt.
    const isOver = requestType === 'PASSWORD_RESET' && claims?.salt !== account?.password?.salt
    if (!account || account.email !== claims?.email || isOver || (wanted && wanted !== requestType)) {
      throw new AuthError('INVALID_OOB_CODE')
    }
    return { account, requestType }
  }

  private accountOf(idToken?: string): Account {
    const claims = this.tokens.read(idToken)
    if (!claims?.user_id) throw new AuthError('INVALID_ID_TOKEN')
    const account = this.accounts.get(String(claims.user_id))
    if (!account) throw new AuthError('USER_NOT_FOUND')
    // Both times are in whole seconds: with `validSince` 100, a token from second 99 is refused
    // and one from 100 passes.
    if (Number(claims.iat) < account.validSince) throw new AuthError('TOKEN_EXPIRED')
    return account
  }

  private checkNewEmail(email: string): void {
    if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) throw new AuthError('INVALID_EMAIL')
    if (this.accounts.findByEmail(email)) throw new AuthError('EMAIL_EXISTS')
  }

  private startSession(account: Account, provider: string) {
    // The claims come from the account as just saved. Because `refresh` comes through here too,
    // renewing a session also counts as a login.
    const { uid, email, isConfirmed, name, photoUrl } = this.accounts.update(account.uid, {
      lastLoginAt: Date.now(),
    })
    const idToken = this.tokens.sign(
      {
        iss: `https://securetoken.google.com/${this.projectId}`,
        aud: this.projectId,
        sub: uid,
        user_id: uid,
        auth_time: Math.floor(Date.now() / 1000),
        email,
        email_verified: isConfirmed,
        name,
        picture: photoUrl,
        firebase: { identities: email ? { email: [email] } : {}, sign_in_provider: provider },
      },
      HOUR,
    )
    // Carries just the uid and the provider; `refresh` reads everything else from the account, so
    // changes to the profile reach the next id token.
    const refreshToken = this.tokens.sign({ refreshes: uid, provider }, YEARS)
    return { localId: uid, email, idToken, refreshToken, expiresIn: String(HOUR) }
  }

  private describe(account: Account) {
    const { uid, email, name, photoUrl, googleId, password } = account
    const profile = { email, displayName: name, photoUrl }
    return {
      localId: uid,
      ...profile,
      emailVerified: account.isConfirmed,
      passwordHash: password && 'hidden',
      providerUserInfo: [
        ...(password ? [{ ...profile, providerId: 'password', federatedId: email, rawId: email }] : []),
        ...(googleId
          ? [{ ...profile, providerId: 'google.com', federatedId: googleId, rawId: googleId }]
          : []),
      ],
      validSince: String(account.validSince),
      createdAt: String(account.createdAt),
      lastLoginAt: String(account.lastLoginAt),
    }
  }
}

async function newPassword(password = ''): Promise<Partial<Account>> {
  if (!password) throw new AuthError('MISSING_PASSWORD')
  // The SDK takes the part before the colon as the code and the rest as the message.
  if (password.length < 6) throw new AuthError('WEAK_PASSWORD : Password should be at least 6 characters')
  // Hash and `validSince` are returned together, so that callers who spread them into an update
  // can't change the password and leave old sessions alive.
  return { password: await hashPassword(password), validSince: Math.floor(Date.now() / 1000) }
}
