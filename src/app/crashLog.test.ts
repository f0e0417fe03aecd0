import AsyncStorage from '@react-native-async-storage/async-storage'
import { emit } from '../lib/appEvents'
import { checkAndGetCrashLog, clearCrashLog, registerGlobalErrorHandler } from './crashLog'

type Handler = (error: unknown, isFatal?: boolean) => Promise<void>

/** React Native's own handler for uncaught errors. On Android it ends the app after a fatal one. */
const endApp = jest.fn()
let handler: Handler = endApp

beforeAll(() => {
  Object.assign(globalThis, {
    ErrorUtils: { getGlobalHandler: () => handler, setGlobalHandler: (next: Handler) => (handler = next) },
  })
  jest.spyOn(console, 'warn').mockImplementation()
  registerGlobalErrorHandler()
})

it('keeps the last error for the next start, before the app ends', async () => {
  const error = new Error('Sin memoria')
  endApp.mockImplementation(async () => {
    expect(await checkAndGetCrashLog()).toMatchObject({ errorMessage: 'Sin memoria', isFatal: true })
  })
  await handler(error, true)
  expect(endApp).toHaveBeenCalledWith(error, true)

  endApp.mockReset()
  await handler('solo un texto')
  expect(await checkAndGetCrashLog()).toMatchObject({
    errorMessage: 'solo un texto',
    errorStack: 'No stack trace',
    isFatal: false,
  })
  await clearCrashLog()
  expect(await checkAndGetCrashLog()).toBeNull()
})

it('keeps the error of a page that can not be drawn', async () => {
  emit('onPageFailed', new RangeError('Invalid time value'))
  await new Promise(setImmediate)
  expect(await checkAndGetCrashLog()).toMatchObject({ errorMessage: 'Invalid time value', isFatal: false })
})

it('stands in nobody’s way when the storage fails', async () => {
  jest.mocked(AsyncStorage.setItem).mockRejectedValueOnce(new Error('full'))
  await handler(new Error('x'), true)
  expect(endApp).toHaveBeenCalled()
  await AsyncStorage.setItem('last_js_error_log', '{')
  expect(await checkAndGetCrashLog()).toBeNull()
})
