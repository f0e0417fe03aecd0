import { act, fireEvent, render, screen, userEvent } from '@testing-library/react-native'
import { getDoc } from 'firebase/firestore'
import { Modal } from 'react-native'
import { downloadFile } from '../../device/files'
import { installPackage, openInstallSettings } from '../../device/installer'
import { ThemeProvider } from '../../ui'
import { ApkUpdateModal } from './ApkUpdateModal'

jest.mock('../../session/firebase/firebase', () => ({ db: {} }))
jest.mock('firebase/firestore', () => ({ doc: jest.fn(), getDoc: jest.fn() }))
jest.mock('../../device/files', () => ({ DocumentDirectoryPath: 'file:///docs', downloadFile: jest.fn() }))
jest.mock('../../device/installer', () => ({
  installedVersion: '2.0',
  installPackage: jest.fn(),
  openInstallSettings: jest.fn(),
}))

const user = userEvent.setup()
const press = (name: string) => user.press(screen.getByRole('button', { name }))
const newer = { latestVersion: '2.1', apkUrl: 'https://quimbo.mx/app.apk' }

async function open(reading: Promise<object | undefined>) {
  ;(getDoc as jest.Mock).mockReturnValue(reading.then((document) => ({ data: () => document })))
  render(<ApkUpdateModal />, { wrapper: ThemeProvider })
  await act(async () => {})
}

beforeEach(() => {
  jest.resetAllMocks()
  jest.spyOn(console, 'warn').mockImplementation()
  jest.spyOn(console, 'error').mockImplementation()
})

it.each<[what: string, reading: () => Promise<object | undefined>]>([
  ['there is no network', () => Promise.reject(new Error('offline'))],
  ['nothing is published', async () => undefined],
  ['the address is missing', async () => ({ latestVersion: '2.1' })],
  ['the address is not secure', async () => ({ ...newer, apkUrl: 'http://quimbo.mx/app.apk' })],
  ['the version would lead to another folder', async () => ({ ...newer, latestVersion: '3/../../x' })],
  ['the newest one is installed', async () => ({ ...newer, latestVersion: '2.0.0' })],
])('shows nothing when %s', async (_, reading) => {
  await open(reading())
  expect(screen.UNSAFE_queryByType(Modal)).toBeNull()
})

it('downloads the package and hands it to Android', async () => {
  await open(Promise.resolve(newer))
  await press('Descargar')
  const file = 'file:///docs/update_2.1.apk'
  expect(downloadFile).toHaveBeenCalledWith(newer.apkUrl, file, expect.any(Function))

  jest.mocked(installPackage).mockRejectedValueOnce(new Error('not allowed'))
  jest.mocked(openInstallSettings).mockResolvedValue()
  await press('Instalar Ahora')
  expect(openInstallSettings).toHaveBeenCalled()
  await press('Instalar Ahora')
  expect(installPackage).toHaveBeenLastCalledWith(file)
})

it('does not call a failed download ready', async () => {
  jest.mocked(downloadFile).mockRejectedValue(new Error('HTTP 404'))
  await open(Promise.resolve(newer))
  await press('Descargar')
  expect(screen.getByText('Error al descargar la actualización')).toBeOnTheScreen()
  expect(screen.queryByText('Instalar Ahora')).toBeNull()
  await press('Más tarde')
  expect(screen.UNSAFE_queryByType(Modal)).toBeNull()
})

it('does not let a mandatory update be put off', async () => {
  await open(Promise.resolve({ ...newer, isMandatory: true }))
  expect(screen.queryByText('Más tarde')).toBeNull()
  fireEvent(screen.UNSAFE_getByType(Modal), 'requestClose')
  expect(screen.getByText('Descargar')).toBeOnTheScreen()
})
