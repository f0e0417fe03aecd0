import Share from 'react-native-share'
import { Social, shareSocial } from './share'

jest.mock('react-native-share', () => ({
  __esModule: true,
  default: { isPackageInstalled: jest.fn(), shareSingle: jest.fn() },
}))
jest.mock('expo-file-system', () => {
  class Entry {
    uri: string
    extension = '.png'
    constructor(...parts: (string | Entry)[]) {
      this.uri = parts.map((part) => (typeof part === 'string' ? part : part.uri)).join('/')
    }
    create() {}
    async copy() {}
  }
  return { File: Entry, Directory: Entry, Paths: { cache: new Entry('file:///cache') } }
})

const ticket = { url: 'file:///docs/7.png', filename: 'ticket Ana/Luz', message: 'Hola' }

it('fails without the app, so that the next one can be tried', async () => {
  jest.mocked(Share.isPackageInstalled).mockResolvedValue({ isInstalled: false, message: '' })
  await expect(shareSocial({ ...ticket, social: Social.WHATSAPP })).rejects.toThrow('com.whatsapp')
  expect(Share.shareSingle).not.toHaveBeenCalled()
})

it('lends the file from the folder that other apps can read, under a name that stays in it', async () => {
  await shareSocial({ ...ticket, social: Social.SMS, recipient: '4425550119' })
  expect(Share.shareSingle).toHaveBeenCalledWith(
    expect.objectContaining({
      urls: ['file:///cache/compartidos/ticket Ana_Luz.png'],
      recipient: '4425550119',
      message: 'Hola',
    }),
  )
})
