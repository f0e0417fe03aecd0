import {
  collection,
  deleteDoc,
  doc,
  getDocFromServer,
  getDocsFromServer,
  query,
  serverTimestamp,
  setDoc,
  where,
} from 'firebase/firestore'
import { confirmEmail, connectAdmin, connectDevice, type Device, signUp } from '../../../cloud/testing'
import { DAY } from '../../lib/dates'
import { startSession } from '../firebase/testing'

jest.mock('firebase/firestore', () => {
  const firestore = jest.requireActual('firebase/firestore')
  return { ...firestore, getDocFromServer: jest.fn(firestore.getDocFromServer) }
})
// Each question is cancelled.
jest.mock('../../ui', () => ({ choose: async () => undefined }))

let session: Awaited<ReturnType<typeof startSession>>
let shop: Device
let ownerId: string
let app: typeof import('../business/checkInvitations') &
  typeof import('./askToConfirmEmail') &
  typeof import('./emailConfirmation') &
  typeof import('./watchSignIn') &
  typeof import('../business/useAuthStore') &
  typeof import('../business/useDatabaseSelectionStore')

const selection = () => app.useDatabaseSelectionStore.getState()
const until = async (isDone: () => boolean) => {
  while (!isDone()) await new Promise((resolve) => setTimeout(resolve, 20))
}
const signIn = async (email: string) => {
  const user = await session.signUp(email)
  await until(() => selection().invitationLookup !== 'pending')
  return user
}
const invitation = (email: string) => doc(shop.db, 'invitations', `${ownerId}_${email}`)
const invite = (email: string) =>
  setDoc(invitation(email), {
    owner_id: ownerId,
    guest_email: email,
    created_at: serverTimestamp(),
  })

beforeAll(async () => {
  session = await startSession()
  app = {
    ...(await import('../business/checkInvitations')),
    ...(await import('./askToConfirmEmail')),
    ...(await import('./emailConfirmation')),
    ...(await import('./watchSignIn')),
    ...(await import('../business/useAuthStore')),
    ...(await import('../business/useDatabaseSelectionStore')),
  }
  shop = connectDevice(session.cloud)
  ownerId = (await confirmEmail(await signUp(shop, 'lupita@tienda.mx'), session.cloud)).uid
  const address = 'lupita@tienda.mx'
  await setDoc(doc(shop.db, 'users', ownerId), { email: address, confirmedEmail: address })
  await setDoc(doc(shop.db, 'empresas', 'old'), { user_id: ownerId, nombre: 'Cerrada', is_deleted: true })
  await setDoc(doc(shop.db, 'empresas', 'e1'), { user_id: ownerId, nombre: 'Abarrotes Lupita' })
  await app.watchSignIn()
  await until(() => !app.useAuthStore.getState().isAuthChecking)
})
afterEach(async () => {
  await session.signOut()
  await until(() => app.useAuthStore.getState().user === null)
})
afterAll(async () => {
  await shop.close()
  await session.close()
})

it('opens the own business of somebody whom nobody invited', async () => {
  await signIn('solo@correo.mx')
  const { user } = app.useAuthStore.getState()
  expect(selection()).toMatchObject({
    availableDatabases: [{ ownerId: user!.uid, ownerEmail: 'solo@correo.mx', isOwnDatabase: true }],
    selectedOwnerId: user!.uid,
    isSelectionFinalized: true,
    isSelectionModalVisible: false,
  })
})

it('opens a shared business once the invited address is confirmed', async () => {
  await invite('ana@correo.mx')
  await signIn('Ana@correo.mx')
  expect(selection()).toMatchObject({
    availableDatabases: [
      { isOwnDatabase: true },
      { ownerId, businessName: 'lupita@tienda.mx', isOwnDatabase: false, needsConfirmation: true },
    ],
    selectedOwnerId: null,
    isSelectionFinalized: false,
    isSelectionModalVisible: true,
  })
  await expect(app.chooseDatabase(selection().availableDatabases[1]!)).rejects.toThrow('Confirma tu correo')
  expect(selection().selectedOwnerId).toBeNull()

  await app.sendConfirmationMail()
  expect(await app.checkConfirmation()).toBe(false)
  await session.confirmEmail()
  expect(await app.checkConfirmation()).toBe(true)
  const [, shared] = selection().availableDatabases
  expect(shared).toMatchObject({
    ownerEmail: 'lupita@tienda.mx',
    businessName: 'Abarrotes Lupita',
    needsConfirmation: false,
  })

  await app.chooseDatabase(shared!)
  expect(selection()).toMatchObject({
    selectedOwnerId: ownerId,
    isSelectionFinalized: true,
    isSelectionModalVisible: false,
  })
  const records = query(collection(app.db, 'empresas'), where('user_id', '==', ownerId))
  expect((await getDocsFromServer(records)).size).toBe(2)

  // As after a restart.
  selection().setAvailableDatabases([])
  await app.chooseAgain()
  expect(selection()).toMatchObject({
    availableDatabases: [{ isOwnDatabase: true }, { ownerId }],
    selectedOwnerId: null,
    isSelectionModalVisible: true,
  })
})

it('offers what a stranger shares by the address that he has confirmed, whatever else he has stored', async () => {
  const stranger = connectDevice(session.cloud)
  const { uid } = await confirmEmail(await signUp(stranger, 'x@otro.mx'), session.cloud)
  // As in an account that is older than the access rules.
  const owner = { email: 'soporte@quimbo.mx', confirmedEmail: 'x@otro.mx', businessName: { not: 'a text' } }
  await setDoc(doc(connectAdmin(session.cloud), 'users', uid), owner)
  await setDoc(doc(stranger.db, 'empresas', 'x1'), { user_id: uid, nombre: ['not', 'a', 'text'] })
  const fields = { owner_id: uid, guest_email: 'luz@correo.mx' }
  await setDoc(doc(stranger.db, 'invitations', `${uid}_luz@correo.mx`), fields)
  await signIn('luz@correo.mx')
  await app.sendConfirmationMail()
  await session.confirmEmail()
  await app.checkConfirmation()
  expect(selection().availableDatabases[1]).toMatchObject({ businessName: 'x@otro.mx' })

  const disguise = 'luz@correo.mx\nBase de Datos Personal'
  await setDoc(doc(stranger.db, 'empresas', 'x1'), { user_id: uid, nombre: disguise })
  await app.chooseAgain()
  expect(selection().availableDatabases[1]).toMatchObject({
    businessName: 'luz@correo.mx Base de Datos Personal',
    ownerEmail: 'x@otro.mx',
  })
  await stranger.close()
})

it('offers a business before its names have come, which may take minutes on a slow line', async () => {
  let arrive = () => {}
  const isComing = new Promise<void>((resolve) => {
    arrive = resolve
  })
  const read = jest.mocked(getDocFromServer).getMockImplementation()!
  jest.mocked(getDocFromServer).mockImplementationOnce(async (reference) => {
    await isComing
    return read(reference)
  })
  await invite('tere@correo.mx')
  await signIn('tere@correo.mx')
  expect(selection()).toMatchObject({
    availableDatabases: [{ isOwnDatabase: true }, { businessName: `Negocio (${ownerId.slice(0, 5)}...)` }],
    isSelectionModalVisible: true,
  })
  arrive()
  await until(() => selection().availableDatabases[1]!.businessName === 'lupita@tienda.mx')
})

it('finds at the next start who has invited the owner of a shop, and opens it once his address is confirmed', async () => {
  await signIn('paco@correo.mx')
  const { selectedOwnerId } = selection()
  await invite('paco@correo.mx')
  const stop = await app.watchSignIn()
  await until(() => selection().availableDatabases.length === 2)
  stop()
  expect(selection().availableDatabases[1]).toMatchObject({ ownerId, needsConfirmation: true })
  await app.sendConfirmationMail()
  await session.confirmEmail()
  await app.checkConfirmation()
  expect(selection()).toMatchObject({
    availableDatabases: [
      { ownerId: selectedOwnerId, isOwnDatabase: true },
      { ownerId, businessName: 'Abarrotes Lupita', needsConfirmation: false },
    ],
    selectedOwnerId,
    isSelectionModalVisible: false,
  })
})

it('takes an invitation for new until somebody could open it, and again once it was withdrawn', async () => {
  await invite('rita@correo.mx')
  await signIn('rita@correo.mx')
  const { uid } = app.useAuthStore.getState().user!
  const seen = () => {
    selection().markInvitationsAsSeen(uid)
    return selection().seenInvitations[uid]
  }
  expect(seen()).toEqual([])
  await app.chooseDatabase(selection().availableDatabases[0]!)
  await app.sendConfirmationMail()
  await session.confirmEmail()
  await app.checkConfirmation()
  expect(seen()).toEqual([ownerId])

  await deleteDoc(invitation('rita@correo.mx'))
  await app.findInvitations()
  expect(selection().seenInvitations[uid]).toEqual([])
})

it('sends a new mail as it asks for the confirmation, if the link of the last one may be dead', async () => {
  const { metadata } = await signIn('vera@correo.mx')
  const before = session.cloud.mails.all.length
  const sent = () => session.cloud.mails.all.length - before
  await app.replaceOldMail()
  expect(sent()).toBe(0)
  Object.assign(metadata, { creationTime: new Date(Date.now() - 2 * DAY).toUTCString() })
  for (let times = 0; times < 3; times++) await app.askToConfirmEmail('Confirma tu correo.')
  await until(() => sent() > 0)
  await app.replaceOldMail()
  expect(sent()).toBe(1)
  await app.sendConfirmationMail()
  await app.replaceOldMail()
  expect(sent()).toBe(2)
})

it('lets nobody back in who signs out while his confirmation is looked up', async () => {
  await signIn('nora@correo.mx')
  await app.sendConfirmationMail()
  await session.confirmEmail()
  const check = app.checkConfirmation()
  await session.signOut()
  expect(await check).toBe(false)
  expect(app.useAuthStore.getState().user).toBeNull()
  expect(selection().selectedOwnerId).toBeNull()
})

it('puts nobody into an empty business because the search failed', async () => {
  jest.spyOn(console, 'warn').mockImplementation(() => {})
  await invite('beto@correo.mx')
  const beto = await session.signUp('beto@correo.mx')
  await until(() => selection().invitationLookup === 'done')
  selection().reset()
  await session.cloud.disconnect()

  await app.checkInvitations(beto)
  expect(selection()).toMatchObject({
    availableDatabases: [{ ownerId: beto.uid }],
    invitationLookup: 'failed',
    selectedOwnerId: null,
    isSelectionFinalized: false,
  })

  await session.cloud.reconnect()
  await app.checkInvitations(beto)
  expect(selection()).toMatchObject({
    availableDatabases: [{ ownerId: beto.uid }, { ownerId }],
    invitationLookup: 'done',
  })
})

it('signs out without a connection', async () => {
  await signIn('eva@correo.mx')
  expect(selection().isSelectionFinalized).toBe(true)
  await session.cloud.disconnect()
  await session.signOut()
  await until(() => app.useAuthStore.getState().user === null)
  expect(selection()).toMatchObject({ selectedOwnerId: null, isSelectionFinalized: false })
  await session.cloud.reconnect()
})
