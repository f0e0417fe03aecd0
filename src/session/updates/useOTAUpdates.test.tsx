import { act, renderHook } from '@testing-library/react-native'
import { downloadUpdate, findUpdate, restart } from '../../device/updates'
import { useUnsaved } from '../../ui/forms/unsaved'
import { useDialogs } from '../../ui/windows/dialogs'
import { useOTAUpdates } from './useOTAUpdates'

jest.mock('../../device/updates', () => ({
  findUpdate: jest.fn(),
  downloadUpdate: jest.fn(),
  restart: jest.fn(),
}))

beforeEach(() => {
  jest.mocked(restart).mockClear()
  jest.useFakeTimers()
  jest.spyOn(console, 'warn').mockImplementation()
  jest.mocked(findUpdate).mockResolvedValue({ manifest: { message: 'Cobro más rápido' } })
  jest.mocked(downloadUpdate).mockResolvedValue({ manifest: undefined })
})

const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms))

it('downloads an update by itself and keeps its note until it is applied', async () => {
  const { result } = renderHook(useOTAUpdates)
  await pass(4999)
  expect(findUpdate).not.toHaveBeenCalled()
  await pass(1)
  expect(result.current).toMatchObject({ isUpdateReady: true, updateMessage: 'Cobro más rápido' })
  expect(await result.current.checkForUpdates()).toMatchObject({ found: true })
  expect(downloadUpdate).toHaveBeenCalledTimes(1)

  const later = renderHook(useOTAUpdates)
  await pass(0)
  expect(later.result.current.updateMessage).toBe('Cobro más rápido')
  await act(() => later.result.current.applyUpdate())
  expect(restart).toHaveBeenCalled()
  const next = renderHook(useOTAUpdates)
  await pass(0)
  expect(next.result.current.updateMessage).toBeNull()
})

it('announces nothing after a failed download, and tries again', async () => {
  jest.mocked(downloadUpdate).mockRejectedValueOnce(new Error('HTTP 500'))
  const { result } = renderHook(useOTAUpdates)
  let answers: unknown
  await act(async () => {
    answers = await Promise.all([result.current.checkForUpdates(), result.current.checkForUpdates()])
  })
  expect(answers).toEqual([
    { found: false, message: 'Error: HTTP 500' },
    { found: false, message: 'Verificación en progreso, espera un momento.' },
  ])
  expect(result.current.isUpdateReady).toBe(false)
  await pass(5000)
  expect(result.current.isUpdateReady).toBe(true)
})

it('asks before it restarts over something that is not saved', async () => {
  renderHook(() => useUnsaved(true))
  const { result } = renderHook(useOTAUpdates)
  const update = result.current.applyUpdate()
  const { queue } = useDialogs.getState()
  expect(queue).toMatchObject([{ title: 'Cambios sin guardar' }])
  queue[0]!.answer(queue[0]!.actions.find(({ kind }) => kind === 'cancel')!)
  await update
  expect(restart).not.toHaveBeenCalled()
})
