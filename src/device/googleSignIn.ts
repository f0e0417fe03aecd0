import { GoogleSignin, isErrorWithCode, statusCodes } from '@react-native-google-signin/google-signin'
import { type Auth, GoogleAuthProvider, signInWithCredential, type UserCredential } from 'firebase/auth'

GoogleSignin.configure({
  webClientId: process.env.EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID,
  scopes: ['profile', 'email'],
})

/** Lets the user choose one of his Google accounts. Null when he gave up, or is choosing already. */
export async function googleSignIn(auth: Auth): Promise<UserCredential | null> {
  const idToken = await chooseAccount()
  return idToken ? signInWithCredential(auth, GoogleAuthProvider.credential(idToken)) : null
}

async function chooseAccount(): Promise<string | null> {
  try {
    await GoogleSignin.hasPlayServices({ showPlayServicesUpdateDialog: true })
    // Without this Google would use the last account again, and ask nothing.
    await GoogleSignin.signOut()
    const { type, data } = await GoogleSignin.signIn()
    if (type === 'cancelled') return null
    if (data.idToken) return data.idToken
  } catch (error) {
    const code = isErrorWithCode(error) && error.code
    if (code === statusCodes.IN_PROGRESS) return null
    if (code === statusCodes.PLAY_SERVICES_NOT_AVAILABLE) {
      throw new Error('Google Play Services no está disponible en este dispositivo.')
    }
    throw error
  }
  throw new Error('No se pudo obtener el token de autenticación de Google.')
}
