import { db, write } from '../../database'
import { clientes } from '../../database/tables'
import * as files from '../../device/files'
import * as notifications from '../../device/notifications'
import { confirm, showAlert } from '../../ui'
import { useDatabaseSelectionStore } from '../business/useDatabaseSelectionStore'
import { startSession } from '../firebase/testing'

jest.mock('../../ui', () => ({ confirm: jest.fn(), showAlert: jest.fn() }))

const answer = jest.mocked(confirm)
let session: Awaited<ReturnType<typeof startSession>>
let app: typeof import('./signOut') &
  typeof import('../sync/dataSet/dataSet') &
  typeof import('../firebase/firebase')
let ownerId: string

beforeAll(async () => {
  session = await startSession()
  app = {
    ...(await import('./signOut')),
    ...(await import('../sync/dataSet/dataSet')),
    ...(await import('../firebase/firebase')),
  }
})
beforeEach(async () => {
  jest.clearAllMocks()
  answer.mockResolvedValue(true)
  ownerId = (await session.signUp(`${Math.random()}@tienda.mx`)).uid
  await app.openDataSet(ownerId)
  await write('add', (tx) => tx.insert(clientes).values({ nombre: 'Luis', userId: ownerId }))
})
afterAll(() => session.close())

const customers = async () => (await db.select().from(clientes)).length

it('sends what waits before the records and files leave', async () => {
  const deleteFiles = jest.spyOn(files, 'deleteUserFiles')
  await app.askToSignOut()
  expect(answer).toHaveBeenCalledTimes(1)
  expect(app.auth.currentUser).toBeNull()
  expect(await customers()).toBe(0)
  expect(deleteFiles).toHaveBeenCalled()
})

it('signs out without a connection, but gives up changes only when the user says so', async () => {
  await session.cloud.disconnect()
  answer.mockResolvedValueOnce(true).mockResolvedValueOnce(false)
  await app.askToSignOut()
  expect(answer.mock.lastCall![1]).toContain('1 cambio de este dispositivo no ha llegado a la nube')
  expect(app.auth.currentUser?.uid).toBe(ownerId)
  expect(await customers()).toBe(1)

  await app.askToSignOut()
  expect(app.auth.currentUser).toBeNull()
  expect(await customers()).toBe(0)
  expect(showAlert).not.toHaveBeenCalled()
  await session.cloud.reconnect()
})

it('lets nobody save anything on a device that is empty already', async () => {
  const { useAuthStore } = await import('../business/useAuthStore')
  const { requirePermission } = await import('../business/permissions')
  useAuthStore.getState().setUser(app.auth.currentUser)
  useDatabaseSelectionStore.getState().setSelectedOwnerId(ownerId)
  const addCustomer = async () => {
    await requirePermission('clientes_crear')
    await write('add', (tx) => tx.insert(clientes).values({ nombre: 'Eva', userId: ownerId }))
  }
  // Without a connection the pushes take some seconds to end.
  const endOfPushes = jest.spyOn(notifications, 'getPushToken').mockImplementationOnce(async () => {
    await addCustomer().catch(() => {})
    return undefined
  })
  await app.askToSignOut()
  expect(endOfPushes).toHaveBeenCalled()
  await app.openDataSet('the next owner')
  expect(await customers()).toBe(0)
})

it('lets the user choose his business again when the sign-out fails', async () => {
  const { useAuthStore } = await import('../business/useAuthStore')
  useAuthStore.getState().setUser(app.auth.currentUser)
  jest.spyOn(app.auth, 'signOut').mockRejectedValueOnce(new Error('full'))
  await app.askToSignOut()
  expect(showAlert).toHaveBeenCalledWith('Error', 'No se pudo cerrar la sesión.')
  while (!useDatabaseSelectionStore.getState().isSelectionFinalized) {
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
  expect(useDatabaseSelectionStore.getState().selectedOwnerId).toBe(ownerId)
})
