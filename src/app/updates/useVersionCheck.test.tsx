import AsyncStorage from '@react-native-async-storage/async-storage'
import { act, renderHook } from '@testing-library/react-native'
import { getDoc } from 'firebase/firestore'
import { pause } from '../../lib/slices'
import { useUnsaved } from '../../ui/forms/unsaved'
import { CURRENT_VERSION } from './changelog'
import { useVersionCheck } from './useVersionCheck'

jest.mock('../../session/firebase/firebase', () => ({ db: {} }))
jest.mock('firebase/firestore', () => ({ doc: jest.fn(), getDoc: jest.fn() }))

const read = getDoc as jest.Mock
const publish = (document?: object) => read.mockResolvedValue({ data: () => document })

beforeEach(async () => {
  await AsyncStorage.clear()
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
  ['this version', { min_required_version: `${CURRENT_VERSION}.0` }, false],
  ['a newer one', { min_required_version: `${CURRENT_VERSION}.1` }, true],
])('lets the app run or not: %s', async (_, document, isObsolete) => {
  publish(document)
  expect(await check()).toMatchObject({ isObsolete, isCheckingVersion: false })
})

it('offers no address that could be tampered with on the way', async () => {
  publish({ min_required_version: '3', android_download_url: 'http://quimbo.mx/app.apk' })
  expect((await check()).updateInfo).toMatchObject({ minRequiredVersion: '3', androidDownloadUrl: '' })
})

it('opens at once by what it heard last, whether the cloud answers or not', async () => {
  read.mockReturnValue(new Promise(() => {}))
  expect(await check()).toMatchObject({ isCheckingVersion: false, isObsolete: false })
  publish({ min_required_version: '3' })
  await check()
  read.mockReturnValue(new Promise(() => {}))
  expect(await check()).toMatchObject({ isCheckingVersion: false, isObsolete: true })
  // Without network nobody could install anything: the shop opens.
  expect(await check(3)).toMatchObject({ isCheckingVersion: false, isObsolete: false })
  expect(await check()).toMatchObject({ isObsolete: true })
})

it('lets somebody save before a late answer ends his work', async () => {
  read.mockReturnValue(pause(2000).then(() => ({ data: () => ({ min_required_version: '3' }) })))
  const form = renderHook(useUnsaved, { initialProps: true })
  const { result } = renderHook(useVersionCheck)
  await act(() => jest.advanceTimersByTimeAsync(2500))
  expect(result.current).toMatchObject({ isObsolete: false, updateInfo: { minRequiredVersion: '3' } })
  form.rerender(false)
  expect(result.current.isObsolete).toBe(true)
})

it('asks again when the cloud could not be reached', async () => {
  publish({ min_required_version: '3' })
  read.mockRejectedValueOnce(new Error('[code=unavailable]'))
  expect(await check(3)).toMatchObject({ isCheckingVersion: false, isObsolete: true })
})
