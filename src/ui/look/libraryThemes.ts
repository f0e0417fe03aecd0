import { DarkTheme, DefaultTheme, type Theme } from '@react-navigation/native'
import { configureFonts, MD3DarkTheme, MD3LightTheme, type MD3Theme } from 'react-native-paper'
import { colors, type ThemeName } from './palette'
import { tonesOf } from './tones'
import { type } from './type'

const fonts = configureFonts({ config: type })

function makePaperTheme(theme: ThemeName): MD3Theme {
  const base = theme === 'dark' ? MD3DarkTheme : MD3LightTheme
  const { background, card, text, border, white } = colors[theme]
  const { primary, secondary, danger, textSecondary } = tonesOf(theme)
  const level = {
    level0: 'transparent',
    level1: card,
    level2: card,
    level3: card,
    level4: card,
    level5: card,
  }
  return {
    ...base,
    fonts,
    colors: {
      ...base.colors,
      primary: primary.solid,
      onPrimary: white,
      primaryContainer: primary.fill,
      onPrimaryContainer: primary.ink,
      secondary: secondary.solid,
      secondaryContainer: primary.fill,
      onSecondaryContainer: primary.ink,
      // The half of the day in the time picker.
      tertiaryContainer: primary.fill,
      onTertiaryContainer: primary.ink,
      background,
      onBackground: text,
      surface: card,
      surfaceVariant: card,
      onSurface: text,
      onSurfaceVariant: textSecondary.ink,
      outline: border,
      outlineVariant: border,
      error: danger.ink,
      errorContainer: danger.fill,
      onErrorContainer: danger.ink,
      elevation: level,
    },
  }
}

export const paperThemes = { light: makePaperTheme('light'), dark: makePaperTheme('dark') }

function makeNavigationTheme(theme: ThemeName): Theme {
  const base = theme === 'dark' ? DarkTheme : DefaultTheme
  const { background, card, text, border } = colors[theme]
  const { primary, danger } = tonesOf(theme)
  const weight = ({ fontFamily, fontWeight }: (typeof type)['bodyLarge']) => ({ fontFamily, fontWeight })
  return {
    ...base,
    colors: { primary: primary.solid, background, card, text, border, notification: danger.solid },
    fonts: {
      regular: weight(type.bodyLarge),
      medium: weight(type.titleSmall),
      bold: weight(type.titleLarge),
      heavy: weight(type.titleLarge),
    },
  }
}

/** For `NavigationContainer`. */
export const navigationThemes = { light: makeNavigationTheme('light'), dark: makeNavigationTheme('dark') }
