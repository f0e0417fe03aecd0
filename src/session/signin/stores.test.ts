import AsyncStorage from '@react-native-async-storage/async-storage'
import { isLoaded } from '../business/persisted'
import { type Account, useAuthStore } from '../business/useAuthStore'
import { useNotificationsStore } from '../notifications/useNotificationsStore'
import { useSyncStore } from '../sync/useSyncStore'

const inbox = () => useNotificationsStore.getState()
const notice = (titulo: string) => ({ titulo, mensaje: '', tipo: 'info' as const })
const restart = async (stored: unknown) => {
  await AsyncStorage.setItem(
    'notifications-storage',
    typeof stored === 'string' ? stored : JSON.stringify(stored),
  )
  await useNotificationsStore.persist.rehydrate()
}

beforeAll(() => isLoaded(useNotificationsStore))
beforeEach(() => inbox().clearAll())

it('keeps the newest hundred notices', () => {
  for (let i = 1; i <= 101; i++)
    inbox().addNotification({ ...notice(`${i}`), ...{ id: 'same', leida: true } })
  expect(inbox().notifications).toHaveLength(100)
  expect(inbox().notifications[0]).toMatchObject({ titulo: '101', leida: false })
  expect(new Set(inbox().notifications.map(({ id }) => id)).size).toBe(100)

  inbox().markAsRead(inbox().notifications[1]!.id)
  expect(inbox().notifications.filter(({ leida }) => leida)).toMatchObject([{ titulo: '100' }])
})

it('reads what an older version or a damaged file left behind', async () => {
  await restart({
    version: 0,
    state: { notifications: [{ id: '1', titulo: 'Corte' }, null, { id: '2' }], loginAlertEnabled: false },
  })
  expect(inbox()).toMatchObject({
    notifications: [{ id: '1' }],
    loginAlertEnabled: false,
    metasVentasAlertEnabled: true,
  })
  await restart({ version: 0, state: { notifications: 'odd', loginAlertEnabled: null } })
  expect(inbox()).toMatchObject({ notifications: [], loginAlertEnabled: true })

  jest.spyOn(console, 'warn').mockImplementation(() => {})
  await restart('{"state"')
  await isLoaded(useNotificationsStore)
})

it('saves the switches', async () => {
  inbox().setCierreCajaAlertEnabled(false)
  expect(JSON.parse((await AsyncStorage.getItem('notifications-storage'))!)).toMatchObject({
    version: 0,
    state: { cierreCajaAlertEnabled: false, loginAlertEnabled: true },
  })
})

it('wants a first synchronisation again after each sign-out', async () => {
  const { setUser, setAuthChecking } = useAuthStore.getState()
  const sync = () => useSyncStore.getState()
  setUser({ uid: 'lupita' } as Account)
  sync().setInitialSyncCompleted(true)
  sync().setSyncProgress(1)
  setAuthChecking(false)
  expect(sync().hasInitialSyncCompleted).toBe(true)
  setUser(null)
  expect(sync()).toMatchObject({ hasInitialSyncCompleted: false, syncProgress: 0 })

  // The account was closed while the app was not running.
  setAuthChecking(true)
  sync().setInitialSyncCompleted(true)
  setAuthChecking(false)
  expect(sync().hasInitialSyncCompleted).toBe(false)
})
