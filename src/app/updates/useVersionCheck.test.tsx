import { act, renderHook } from '@testing-library/react-native'
import { getDoc } from 'firebase/firestore'
import { useVersionCheck } from './useVersionCheck'

jest.mock('../../session/firebase/firebase', () => ({ db: {} }))
jest.mock('firebase/firestore', () => ({ doc: jest.fn(), getDoc: jest.fn() }))

const read = getDoc as jest.Mock
const publish = (document?: object) => read.mockResolvedValue({ data: () => document })

beforeEach(() => {
  jest.useFakeTimers()
  jest.spyOn(console, 'warn').mockImplementation()
  read.mockReset()
})

async function check(seconds = 0) {
  const { result } = renderHook(useVersionCheck)
  await act(() => jest.advanceTimersByTimeAsync(seconds * 1000))
  return result.current
}

it.each<[what: string, document: object | undefined, isObsolete: boolean]>([
  ['nothing published', undefined, false],
  ['no lowest version', { latest_version: '3.0' }, false],
  ['this version', { min_required_version: '2.0.0' }, false],
  ['a newer one', { min_required_version: '2.0.1' }, true],
])('lets the app run or not: %s', async (_, document, isObsolete) => {
  publish(document)
  expect(await check()).toMatchObject({ isObsolete, isCheckingVersion: false })
})

it('offers no address that could be tampered with on the way', async () => {
  publish({ min_required_version: '3', android_download_url: 'http://quimbo.mx/app.apk' })
  expect((await check()).updateInfo).toMatchObject({ minRequiredVersion: '3', androidDownloadUrl: '' })
})

it('lets the app start soon when the cloud never answers', async () => {
  read.mockReturnValue(new Promise(() => {}))
  expect(await check(8)).toMatchObject({ isCheckingVersion: true })
  expect(await check(9)).toMatchObject({ isCheckingVersion: false, isObsolete: false })
})

it('asks again when the cloud could not be reached', async () => {
  publish({ min_required_version: '3' })
  read.mockRejectedValueOnce(new Error('[code=unavailable]'))
  expect(await check(3)).toMatchObject({ isCheckingVersion: false, isObsolete: true })
})
