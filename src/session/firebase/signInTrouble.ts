import type { Auth } from 'firebase/auth'

const SERVICES = /identitytoolkit|securetoken/

/**
 * Makes failures of the sign-in service look like a lost network. At each start the SDK asks that service about the
 * account, and signs the user out after any other error: a shop couldn't open because of the cloud's trouble. So with a
 * token that is too old, which the SDK doesn't notice when the phone's date was put back: that is renewed.
 */
export function bridgeSignInTrouble(getAuth: () => Auth) {
  const { fetch } = globalThis
  globalThis.fetch = async (request, options) => {
    const answer = await fetch(request, options)
    const hasTrouble = answer.status === 429 || answer.status >= 500
    const isSignIn = SERVICES.test(request instanceof Request ? request.url : String(request))
    if (hasTrouble && isSignIn) throw new TypeError(`The sign-in service answered ${answer.status}`)
    if (answer.status === 400 && isSignIn && (await answer.clone().text()).includes('INVALID_ID_TOKEN')) {
      void replaceToken(getAuth())
      throw new TypeError('The sign-in token is too old')
    }
    return answer
  }
}

/** Only where the token can't be renewed either, as after a new password, does the session end. */
async function replaceToken(auth: Auth) {
  await auth.authStateReady()
  try {
    await auth.currentUser?.getIdToken(true)
  } catch (error) {
    if ((error as { code?: string }).code !== 'auth/network-request-failed') await auth.signOut()
  }
}
