import { Platform, type TextStyle } from 'react-native'
import './fonts'

type Weight = '400' | '500' | '700'

function family(weight: Weight) {
  if (Platform.OS === 'web') return 'Roboto, system-ui, sans-serif'
  // Older Android versions know the medium weight only under its own name.
  return weight === '500' ? 'sans-serif-medium' : 'sans-serif'
}

const variant = (fontSize: number, lineHeight: number, fontWeight: Weight, letterSpacing = 0) => ({
  fontFamily: family(fontWeight),
  fontSize,
  lineHeight,
  fontWeight,
  letterSpacing,
})

/** What each variant is for: see the parts that use it; screens mostly need title…, body… and label…. */
export const type = {
  displaySmall: variant(40, 48, '700', -0.5),
  headlineMedium: variant(28, 34, '700'),
  headlineSmall: variant(22, 28, '700'),
  titleLarge: variant(18, 24, '700'),
  titleMedium: variant(16, 22, '700'),
  titleSmall: variant(15, 20, '500'),
  bodyLarge: variant(16, 24, '400'),
  bodyMedium: variant(14, 20, '400'),
  bodySmall: variant(13, 18, '400'),
  labelLarge: variant(16, 20, '700'),
  labelMedium: variant(14, 20, '500'),
  labelSmall: variant(12, 16, '500'),
}

export type TypeVariant = keyof typeof type

export const bold = { fontFamily: family('700'), fontWeight: '700' } satisfies TextStyle
export const capitals = { textTransform: 'uppercase', letterSpacing: 0.6 } satisfies TextStyle
/** Digits of one width, so that amounts below each other line up. */
export const tabular = { fontVariant: ['tabular-nums'] } satisfies TextStyle
