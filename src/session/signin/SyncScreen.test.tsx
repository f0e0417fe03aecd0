import { act, render, screen } from '@testing-library/react-native'
import { ThemeProvider } from '../../ui'
import { useSyncStore } from '../sync/useSyncStore'
import { SyncScreen } from './SyncScreen'

it.each([
  [0, '', 'Sincronizando...', '0%', ['Buscando servidor...', 'Espera de turno...', 'Pendiente de inicio...']],
  [
    0.025,
    'Descargando perfiles...',
    'Descargando perfiles...',
    '3%',
    ['Establecida con éxito', 'Descargando tablas'],
  ],
  [
    0.8,
    'Preparando...',
    'Preparando...',
    '80%',
    ['Datos locales actualizados', 'Reconstruyendo caché de stock'],
  ],
  [1, '¡Listo!', '¡Listo!', '100%', ['Datos locales actualizados', 'Existencias calculadas']],
])('shows how far the first synchronisation is at %d', (progress, message, line, percent, steps) => {
  jest.useFakeTimers()
  useSyncStore.setState({ syncProgress: progress, syncStatusMessage: message })
  render(<SyncScreen />, { wrapper: ThemeProvider })
  act(() => jest.runOnlyPendingTimers())
  for (const text of [line, percent, ...steps]) expect(screen.getByText(text, { exact: false })).toBeTruthy()
})
