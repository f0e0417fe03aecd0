export const colors = {
  light: {
    background: '#FFFFFF',
    text: '#000000',
    textSecondary: '#6B7280',
    primary: '#0024eeff',
    secondary: '#03DAC6',
    border: '#CCCCCC',
    card: '#F5F5F5',
    danger: '#FF3B30',
    success: '#4CAF50',
    orangeWarning: '#FF9800',
    purpleVibrant: '#9C27B0',
    blueVibrant: '#2196F3',
    white: '#FFFFFF',
    black: '#000000',
  },
  dark: {
    background: '#101622',
    text: '#FFFFFF',
    textSecondary: '#9CA3AF',
    primary: '#2b6cee',
    secondary: '#03DAC6',
    border: '#3b3f54ff',
    card: '#192233',
    danger: '#FF453A',
    success: '#4CAF50',
    orangeWarning: '#FF9800',
    purpleVibrant: '#9C27B0',
    blueVibrant: '#2196F3',
    white: '#FFFFFF',
    black: '#000000',
  },
}

export type ThemeName = keyof typeof colors
export type Palette = (typeof colors)['light']
export type ColorName = keyof Palette
