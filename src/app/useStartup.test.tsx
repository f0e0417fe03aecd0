import { act, renderHook, waitFor } from '@testing-library/react-native'
import { DatabaseError, deleteFile, initializeDatabase } from '../database'
import { ejecutarMigracionUbicacionesV2 } from '../database/dbFixes'
import { useSyncStore } from '../session/sync/useSyncStore'
import { useStartup } from './useStartup'

jest.mock('../database', () => ({
  ...jest.requireActual('../database'),
  initializeDatabase: jest.fn(),
  deleteFile: jest.fn(),
}))
jest.mock('../database/dbFixes')
jest.mock('../session/notifications/stockAlerts')
jest.mock('../session/signin/watchSignIn', () => ({ watchSignIn: async () => () => {} }))

it('counts a device as empty once its damaged database is deleted', async () => {
  const database = {} as NonNullable<Awaited<ReturnType<typeof initializeDatabase>>>
  jest.mocked(initializeDatabase).mockImplementationOnce(async (onProblem) => {
    onProblem?.(new DatabaseError('damaged', 'Los datos están dañados.'))
    return null
  })
  useSyncStore.getState().setInitialSyncCompleted(true)
  const { result } = renderHook(useStartup)
  await waitFor(() => expect(result.current.problem?.kind).toBe('damaged'))

  jest.mocked(initializeDatabase).mockResolvedValue(database)
  await act(result.current.repair)
  expect(deleteFile).toHaveBeenCalled()
  expect(result.current.isReady).toBe(true)
  expect(useSyncStore.getState().hasInitialSyncCompleted).toBe(false)
  // It is done once for each device: now there is nothing to move yet.
  expect(ejecutarMigracionUbicacionesV2).not.toHaveBeenCalled()
})
