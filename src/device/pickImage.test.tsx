import { launchImageLibraryAsync } from 'expo-image-picker'
import { pickImage } from './pickImage'
import { cutPicture } from './pictures'

jest.mock('expo-image-picker', () => ({ launchImageLibraryAsync: jest.fn() }))
jest.mock('./pictures', () => ({ cutPicture: jest.fn() }))

const picker = launchImageLibraryAsync as jest.Mock
const picked = { canceled: false, assets: [{ uri: 'file:///a.jpg' }] }

beforeEach(() => {
  jest.resetAllMocks()
  jest.spyOn(console, 'warn').mockImplementation()
  jest.spyOn(console, 'error').mockImplementation()
  jest.mocked(cutPicture).mockResolvedValue('file:///cut.jpg')
})

it('crops to 800 by 800 unless told otherwise', async () => {
  picker.mockResolvedValue(picked)
  expect(await pickImage({ crop: true, width: 0, height: 300 })).toBe('file:///cut.jpg')
  expect(cutPicture).toHaveBeenCalledWith('file:///a.jpg', 800, 300)
})

it('takes a picture that can not be cut as it is, and does not ask for another', async () => {
  picker.mockResolvedValue(picked)
  jest.mocked(cutPicture).mockRejectedValue(new Error('no memory'))
  expect(await pickImage({ crop: true })).toBe('file:///a.jpg')
  expect(picker).toHaveBeenCalledTimes(1)
})

it('does not ask again after a cancel', async () => {
  picker.mockResolvedValue({ canceled: true, assets: null })
  expect(await pickImage({ crop: true })).toBeNull()
  expect(picker).toHaveBeenCalledTimes(1)
})

it('goes on without cropping when that fails, and gives nothing when all fails', async () => {
  picker.mockRejectedValueOnce(new Error('no crop page')).mockResolvedValueOnce(picked)
  expect(await pickImage({ crop: true })).toBe('file:///a.jpg')
  picker.mockRejectedValue(new Error('no gallery'))
  expect(await pickImage({ crop: true })).toBeNull()
})
