import AsyncStorage from '@react-native-async-storage/async-storage'
import { act, render, renderHook, screen } from '@testing-library/react-native'
import { useColorScheme } from 'react-native'
import { AnimatedSplashScreen } from '../pictures/AnimatedSplashScreen'
import { type ThemeMode, ThemeProvider, useTheme, useThemeStore } from './theme'

// The test environment of React Native replaces this hook.
const device = useColorScheme as jest.Mock

const resolve = (mode: ThemeMode, scheme: 'light' | 'dark' | null) => {
  device.mockReturnValue(scheme)
  act(() => void useThemeStore.getState().setMode(mode))
  return renderHook(useTheme, { wrapper: ThemeProvider }).result
}

it.each([
  ['system', 'dark', 'dark'],
  ['system', 'light', 'light'],
  ['system', null, 'light'],
  ['light', 'dark', 'light'],
  ['dark', 'light', 'dark'],
] as const)('shows mode %s on a device in %s as %s', (mode, scheme, theme) => {
  expect(resolve(mode, scheme).current.theme).toBe(theme)
})

it('follows the choice at once and keeps it on the device', async () => {
  const result = resolve('light', 'light')
  act(() => void result.current.setMode('dark'))
  expect(result.current.colors.background).toBe('#101622')
  expect(JSON.parse((await AsyncStorage.getItem('theme-storage'))!)).toEqual({
    state: { mode: 'dark' },
    version: 1,
  })
})

it.each([
  [0, 'system'],
  [1, 'dark'],
])('loads a choice saved by version %s as %s', async (version, mode) => {
  await AsyncStorage.setItem('theme-storage', JSON.stringify({ state: { mode: 'dark' }, version }))
  await act(() => useThemeStore.persist.rehydrate())
  expect(useThemeStore.getState().mode).toBe(mode)
})

it('shows the splash before there is a theme provider', () => {
  render(<AnimatedSplashScreen message="Conectando base de datos..." />)
  expect(screen.getByText('Conectando base de datos...')).toBeOnTheScreen()
})
