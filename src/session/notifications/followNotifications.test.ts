import { sendEmailVerification } from 'firebase/auth'
import { collection, disableNetwork, doc, enableNetwork, getDoc, getDocs } from 'firebase/firestore'
import * as device from '../../device/notifications'
import { startSession } from '../firebase/testing'

jest.mock('../../device/notifications')
jest.mock('../../ui/navigation', () => ({ navigate: jest.fn() }))

const phone = jest.mocked(device)
const lupita = { email: 'Lupita@tienda.mx', emailVerified: false, uid: '' }
let session: Awaited<ReturnType<typeof startSession>>
let app: typeof import('./followNotifications') &
  typeof import('./pushTokens') &
  typeof import('./pushNotifications') &
  typeof import('../firebase/firebase')

const tokens = async () =>
  (await getDocs(collection(app.db, 'users', lupita.uid, 'tokens'))).docs.map(({ id }) => id)
const until = async (isDone: () => Promise<boolean>) => {
  while (!(await isDone())) await new Promise((resolve) => setTimeout(resolve, 20))
}

beforeAll(async () => {
  session = await startSession()
  app = {
    ...require('./followNotifications'),
    ...require('./pushTokens'),
    ...require('./pushNotifications'),
    ...require('../firebase/firebase'),
  }
  const user = await session.signUp(lupita.email)
  lupita.uid = user.uid
  await sendEmailVerification(user)
})
beforeEach(() => {
  for (const part of Object.values(phone)) if (jest.isMockFunction(part)) part.mockReset()
  phone.onPush.mockReturnValue(() => {})
  phone.getPushToken.mockResolvedValue('token-1')
})
afterAll(() => session.close())

it('makes a user known to the others without pushes, as in a browser', async () => {
  phone.askToNotify.mockResolvedValue(false)
  const stop = app.followNotifications(lupita)
  const user = doc(app.db, 'users', lupita.uid)
  await until(async () => (await getDoc(user)).get('email') === 'lupita@tienda.mx')
  expect(phone.onPush).not.toHaveBeenCalled()
  stop()
})

it('registers the device once the address is confirmed, until its user signs out', async () => {
  phone.askToNotify.mockResolvedValue(true)
  const unconfirmed = app.followNotifications(lupita)
  await until(async () => phone.onPush.mock.calls.length > 0)
  unconfirmed()
  expect(phone.getPushToken).not.toHaveBeenCalled()

  await session.confirmEmail()
  const stop = app.followNotifications({ ...lupita, emailVerified: true })
  await until(async () => (await tokens()).includes('token-1'))
  stop()
  await app.unregisterFcmToken(lupita.uid)
  expect(await tokens()).toEqual([])
})

it('leaves an address confirmed that was confirmed on another phone, with network and without', async () => {
  const confirmed = async () => (await getDoc(doc(app.db, 'users', lupita.uid))).get('confirmedEmail')
  await app.registerUser(lupita)
  expect(await confirmed()).toBe('lupita@tienda.mx')
  const request = jest.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new Error('offline'))
  await app.registerUser(lupita)
  expect(request).toHaveBeenCalled()
  request.mockRestore()
  expect(await confirmed()).toBe('lupita@tienda.mx')
})

it('starts nothing when the permission comes after the sign-out', async () => {
  let answer = (_isGranted: boolean) => {}
  phone.askToNotify.mockReturnValue(
    new Promise((resolve) => {
      answer = resolve
    }),
  )
  const stop = app.followNotifications(lupita)
  stop()
  answer(true)
  expect(await tokens()).toEqual([])
  expect(phone.onPush).not.toHaveBeenCalled()
})

it('lets a user sign out without a connection, and gives the next one none of his pushes', async () => {
  await disableNetwork(app.db)
  const startedAt = Date.now()
  await app.unregisterFcmToken(lupita.uid)
  expect(Date.now() - startedAt).toBeLessThan(4000)
  await enableNetwork(app.db)

  phone.discardPushToken.mockImplementationOnce(async () => {
    phone.getPushToken.mockResolvedValue('token-2')
  })
  await app.registerFcmToken(lupita.uid)
  expect(await tokens()).toEqual(['token-2'])
  await app.unregisterFcmToken(lupita.uid)
  await app.registerFcmToken(lupita.uid)
  expect(phone.discardPushToken).toHaveBeenCalledTimes(1)
})

it('keeps push tokens out of the log', async () => {
  const log = jest.spyOn(console, 'warn').mockImplementation(() => {})
  // The SDK quotes the whole path of a document that can't exist.
  phone.getPushToken.mockResolvedValue('secret/token')
  await app.registerFcmToken(lupita.uid)
  await app.unregisterFcmToken(lupita.uid)
  expect(log).toHaveBeenCalledTimes(2)
  expect(log.mock.calls.flat().map(String).join()).not.toContain('secret')
  log.mockRestore()
})
