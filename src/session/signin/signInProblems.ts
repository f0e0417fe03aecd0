export interface Problem {
  text: string
  /** The field that the user has to correct. */
  field?: 'email' | 'password'
}

const offline: Problem = { text: 'No hay conexión a internet. Revísala e inténtalo de nuevo.' }
/** The second is the code of Google's sign-in on phones. */
const OFFLINE_CODES = ['auth/network-request-failed', '7']

/** Projects that hide who has an account answer `invalid-credential` for an unknown user and a wrong password. */
export const signInProblem = problemsOf(
  {
    'auth/user-not-found': { field: 'email', text: 'Usuario no encontrado.' },
    'auth/wrong-password': { field: 'password', text: 'Contraseña incorrecta.' },
    'auth/invalid-email': { field: 'email', text: 'El formato del email es incorrecto.' },
    'auth/invalid-credential': { field: 'password', text: 'Credenciales inválidas.' },
  },
  'Ocurrió un error inesperado.',
)

export const registerProblem = problemsOf(
  {
    'auth/email-already-in-use': { field: 'email', text: 'El correo electrónico ya está en uso.' },
    'auth/invalid-email': { field: 'email', text: 'El formato del correo electrónico es incorrecto.' },
    'auth/weak-password': { field: 'password', text: 'La contraseña es demasiado débil.' },
  },
  'Ocurrió un error inesperado.',
)

export const resetProblem = problemsOf(
  {
    'auth/user-not-found': {
      field: 'email',
      text: 'No existe ninguna cuenta registrada con este correo electrónico.',
    },
    'auth/invalid-email': { field: 'email', text: 'El formato del correo electrónico es incorrecto.' },
  },
  'No se pudo enviar el correo de restablecimiento. Inténtalo de nuevo.',
)

const otherGoogleProblem = problemsOf(
  {},
  'No se pudo iniciar sesión con Google. Por favor, intenta de nuevo.',
)

/** Errors with a code come from Google and Firebase, with texts in English; others have a text for the user. */
export const googleProblem = (error: unknown): Problem =>
  error instanceof Error && error.message && !codeOf(error)
    ? { text: error.message }
    : otherGoogleProblem(error)

function problemsOf(known: Record<string, Problem>, other: string) {
  return (error: unknown): Problem => {
    const code = codeOf(error)
    if (OFFLINE_CODES.includes(code)) return offline
    if (known[code]) return known[code]
    console.warn('[sign-in]', String(error))
    return { text: other }
  }
}

const codeOf = (error: unknown) => (error as { code?: string } | null)?.code ?? ''
