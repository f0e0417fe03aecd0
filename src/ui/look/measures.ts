import { Platform, useWindowDimensions, type ViewStyle } from 'react-native'

export const space = { xs: 4, s: 8, m: 12, l: 16, xl: 24, xxl: 32 }

export const radius = { field: 12, card: 16, sheet: 28, round: 999 }

/** The width from which a window has a sidebar and wide margins. */
const WIDE = 1024

/** Forms and lists stay readable: their column never grows wider than this. */
export const COLUMN = 720

export const useIsWide = () => useWindowDimensions().width >= WIDE

/** Whether the menu is always visible at the side. Only in browsers: a wide tablet keeps its drawer. */
export const useHasSidebar = () => useIsWide() && Platform.OS === 'web'

/** The shadow of what floats above the page: the round button, dialogs and panels. */
export const floating: ViewStyle =
  Platform.OS === 'web' ? { boxShadow: '0px 2px 6px rgba(0, 0, 0, 0.32)' } : { elevation: 3 }

/** Turns off the browser's outline of the focused element, for parts that show the focus themselves. */
export const noOutline = Platform.OS === 'web' && ({ outlineStyle: 'none' } as object)
