const rules: [RegExp, string][] = [
  [/.{8}/s, 'La contraseña debe tener al menos 8 caracteres.'],
  [/[A-Z]/, 'La contraseña debe contener al menos una letra mayúscula.'],
  [/[a-z]/, 'La contraseña debe contener al menos una letra minúscula.'],
  [
    // Everything on a plain keyboard that is neither a letter nor the space.
    /[!-@[-`{-~]/,
    'La contraseña debe contener al menos un número o carácter especial (@, -, _, ., #, etc.).',
  ],
]

/** What a new password still lacks. */
export function validatePassword(password: string): { isValid: boolean; errors: string[] } {
  const errors = rules.filter(([rule]) => !rule.test(password)).map(([, error]) => error)
  return { isValid: errors.length === 0, errors }
}
