import { fireEvent, render, screen, waitFor } from '@testing-library/react-native'
import { allowCamera } from '../../device/cameraAccess'
import { isCameraAllowed, pickImage } from '../../device/pickImage'
import { ThemeProvider } from '../../ui'
import { DialogHost } from '../../ui/windows/DialogHost'
import { takePhoto } from './takePhoto'

jest.mock('../../device/cameraAccess', () => ({ allowCamera: jest.fn() }))
jest.mock('../../device/pickImage', () => ({ isCameraAllowed: jest.fn(), pickImage: jest.fn() }))

it.each([
  ['takes the photo once the camera is allowed', true, 'file:///taza.jpg'],
  ['says so while the camera stays blocked', false, null],
])('%s', async (_, isAllowed, photo) => {
  jest.mocked(isCameraAllowed).mockResolvedValue(false)
  jest.mocked(allowCamera).mockResolvedValue(isAllowed)
  jest.mocked(pickImage).mockResolvedValue('file:///taza.jpg')
  render(
    <ThemeProvider>
      <DialogHost />
    </ThemeProvider>,
  )
  const taken = takePhoto()
  fireEvent.press(await screen.findByText('Dar Permiso'))
  if (!isAllowed) fireEvent.press(await screen.findByText('OK'))
  await waitFor(async () => expect(await taken).toBe(photo))
})
