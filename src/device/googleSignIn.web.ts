import {
  type Auth,
  browserPopupRedirectResolver,
  GoogleAuthProvider,
  signInWithCredential,
  signInWithPopup,
  type UserCredential,
} from 'firebase/auth'

/** The errors that mean the user closed the window, or opened a second one. */
const GIVEN_UP = ['auth/popup-closed-by-user', 'auth/cancelled-popup-request', 'auth/user-cancelled']

/** Lets the user choose one of his Google accounts. Null when he gave up. */
export async function googleSignIn(auth: Auth): Promise<UserCredential | null> {
  // Browsers open a window only right after a click: nothing may be awaited before.
  if (auth.emulatorConfig) {
    const idToken = await chooseTestAccount(auth.emulatorConfig)
    return idToken ? signInWithCredential(auth, GoogleAuthProvider.credential(idToken)) : null
  }
  const provider = new GoogleAuthProvider()
  provider.setCustomParameters({ prompt: 'select_account' })
  try {
    return await signInWithPopup(auth, provider, browserPopupRedirectResolver)
  } catch (error) {
    const { code } = error as { code?: string }
    if (code && GIVEN_UP.includes(code)) return null
    throw code === 'auth/popup-blocked' ? blocked() : error
  }
}

/** The local cloud can't use real Google accounts. It has test accounts, and a window of its own to choose one. */
function chooseTestAccount({ host, port }: NonNullable<Auth['emulatorConfig']>): Promise<string | null> {
  const address = `http://${host}:${port}/google?origin=${encodeURIComponent(location.origin)}`
  const chooser = window.open(address, 'google', 'width=480,height=640')
  if (!chooser) throw blocked()
  return new Promise((resolve) => {
    const finish = (idToken: string | null) => {
      window.removeEventListener('message', listen)
      clearInterval(watch)
      resolve(idToken)
    }
    const listen = ({ source, data }: MessageEvent) => {
      if (source === chooser) finish(data.idToken)
    }
    window.addEventListener('message', listen)
    // The message with the chosen account may arrive just after the window has closed, so this waits for one more
    // round.
    let wasClosed = false
    const watch = setInterval(() => {
      if (wasClosed) finish(null)
      wasClosed = chooser.closed
    }, 300)
  })
}

const blocked = () => new Error('El navegador bloqueó la ventana de Google. Permite las ventanas emergentes.')
