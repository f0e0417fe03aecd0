import AsyncStorage from '@react-native-async-storage/async-storage'
import { onAuthStateChanged } from 'firebase/auth'
import { database } from '../../database'
import { openNodeDriver } from '../../database/file/nodeDriver'
import { useAuthStore } from '../business/useAuthStore'
import { useDatabaseSelectionStore } from '../business/useDatabaseSelectionStore'
import { openDataSet } from '../sync/dataSet/dataSet'
import { updateDataSet } from '../sync/dataSet/dataSetRow'
import { thisDevice } from '../sync/device'
import { useSyncStore } from '../sync/useSyncStore'
import { watchSignIn } from './watchSignIn'

jest.mock('firebase/auth', () => ({ ...jest.requireActual('firebase/auth'), onAuthStateChanged: jest.fn() }))

const lupita = { uid: 'lupita', email: 'lupita@tienda.mx' }

it('opens the shop at each start, even if the cloud takes a minute to answer', async () => {
  await AsyncStorage.multiSet([
    ['last-account', JSON.stringify({ state: lupita })],
    [
      'database-selection-storage',
      JSON.stringify({ state: { selectedOwnerId: 'lupita', isSelectionFinalized: true }, version: 0 }),
    ],
  ])
  await useDatabaseSelectionStore.persist.rehydrate()
  await database.open(openNodeDriver())
  await openDataSet('lupita')
  await updateDataSet(thisDevice, 'lupita', { pulledAt: 1 })
  jest.useFakeTimers({ doNotFake: ['setImmediate'] })
  await watchSignIn()
  expect(useSyncStore.getState().hasInitialSyncCompleted).toBe(true)
  expect(useDatabaseSelectionStore.getState().selectedOwnerId).toBe('lupita')
  expect(useAuthStore.getState()).toMatchObject({ user: null, isAuthChecking: true })

  await jest.advanceTimersByTimeAsync(3000)
  expect(useAuthStore.getState()).toMatchObject({ user: lupita, isAuthChecking: false })

  // The account was closed meanwhile.
  const report = jest.mocked(onAuthStateChanged).mock.calls[0]![1] as (user: null) => Promise<void>
  await report(null)
  expect(useAuthStore.getState().user).toBeNull()
  expect(useDatabaseSelectionStore.getState().isSelectionFinalized).toBe(false)
  expect(JSON.parse((await AsyncStorage.getItem('last-account'))!).state).toBeNull()
})
