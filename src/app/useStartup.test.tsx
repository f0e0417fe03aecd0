import { act, renderHook, waitFor } from '@testing-library/react-native'
import { DatabaseError, damageOf, deleteFile, initializeDatabase, isFileWhole, reopenFile } from '../database'
import { ejecutarMigracionUbicacionesV2 } from '../database/records/dbFixes'
import { offlineError } from '../session/firebase/reachability'
import { rescueChanges } from '../session/sync/dataSet/rescue'
import { useSyncStore } from '../session/sync/useSyncStore'
import { useDialogs } from '../ui/windows/dialogs'
import { useStartup } from './useStartup'

jest.mock('../database', () => ({
  ...jest.requireActual('../database'),
  initializeDatabase: jest.fn(),
  deleteFile: jest.fn(),
  reopenFile: jest.fn(),
  isFileWhole: jest.fn(async () => false),
}))
jest.mock('../database/records/dbFixes')
jest.mock('../session/sync/dataSet/rescue')
jest.mock('../session/notifications/stockAlerts')
jest.mock('../session/signin/watchSignIn', () => ({ watchSignIn: async () => () => {} }))

const database = {} as NonNullable<Awaited<ReturnType<typeof initializeDatabase>>>
const failToOpen = () =>
  jest.mocked(initializeDatabase).mockImplementationOnce(async (onProblem) => {
    onProblem?.(damageOf())
    return null
  })

it('goes on with a file that is whole once it is opened anew', async () => {
  failToOpen().mockResolvedValue(database)
  jest.mocked(isFileWhole).mockResolvedValueOnce(true)
  const { result } = renderHook(useStartup)
  await waitFor(() => expect(result.current.isReady).toBe(true))
  expect(result.current.problem).toBeUndefined()
})

it('says that the device is full, and not that the file is damaged, when it can not be opened anew for that', async () => {
  failToOpen()
  jest.mocked(reopenFile).mockImplementationOnce(async () => {
    const [tell] = jest.mocked(initializeDatabase).mock.lastCall!
    tell!(new DatabaseError('full', 'No queda espacio.'))
  })
  const { result } = renderHook(useStartup)
  await waitFor(() => expect(result.current.problem).toBeDefined())
  await act(async () => {})
  expect(result.current.problem?.kind).toBe('full')
})

it('deletes a damaged database only when the cloud is there, and counts the device as empty then', async () => {
  failToOpen()
  useSyncStore.getState().setInitialSyncCompleted(true)
  const { result } = renderHook(useStartup)
  await waitFor(() => expect(result.current.problem?.kind).toBe('damaged'))

  jest.mocked(initializeDatabase).mockResolvedValue(database)
  jest.spyOn(console, 'warn').mockImplementation()
  jest.mocked(rescueChanges).mockRejectedValueOnce(offlineError()).mockResolvedValue(0)
  const stop = useDialogs.subscribe(({ queue: [notice] }) => notice?.answer(notice.actions[0]!))
  await act(result.current.repair)
  stop()
  expect(deleteFile).not.toHaveBeenCalled()

  await act(result.current.repair)
  expect(deleteFile).toHaveBeenCalled()
  expect(result.current.isReady).toBe(true)
  expect(useSyncStore.getState().hasInitialSyncCompleted).toBe(false)
  // Old locations are moved once for each device. That has to wait until the empty database has its records again.
  expect(ejecutarMigracionUbicacionesV2).not.toHaveBeenCalled()
})
