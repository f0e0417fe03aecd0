import { updateProfile } from 'firebase/auth'
import { database, db, write } from '../../database'
import { usuarios } from '../../database/tables'
import { getPermissions } from '../../session/business/permissions'
import { auth, useAuthStore } from '../../session/business/useAuthStore'
import { savePicture } from '../../session/files/uploadFile'
import { sendRemoteNotification } from '../../session/notifications/NotificationService'
import { thisDevice } from '../../session/sync/device'
import { openCounter, signIn } from '../../session/testCounter'
import { saveOwnProfile } from './perfilPropio'

jest.mock('firebase/auth', () => ({
  ...jest.requireActual('firebase/auth'),
  updateProfile: jest.fn(async () => {}),
  reload: jest.fn(async () => {}),
}))
jest.mock('../../session/notifications/NotificationService', () => ({ sendRemoteNotification: jest.fn() }))
jest.mock('../../session/files/uploadFile', () => ({
  isLocalPicture: (address: string) => !address.startsWith('http'),
  savePicture: jest.fn(),
}))

beforeEach(async () => {
  await openCounter()
  jest.clearAllMocks()
  jest.spyOn(thisDevice.reachability, 'cloudTime').mockResolvedValue(Date.now())
  Object.defineProperty(auth, 'currentUser', { get: () => useAuthStore.getState().user, configurable: true })
})

const record = async (email: string) =>
  (await db.select().from(usuarios)).filter(({ correoElectronico }) => correoElectronico === email)

it('makes one record of an owner, however quickly he types', async () => {
  signIn('ana')
  await Promise.all([saveOwnProfile({ nombre: 'Ana Luna' }), saveOwnProfile({ telefono: '442' })])
  expect(await record('ana@correo.mx')).toMatchObject([
    { nombre: 'Ana Luna', telefono: '442', userId: 'ana' },
  ])
  expect(updateProfile).toHaveBeenLastCalledWith(expect.anything(), { displayName: 'Ana Luna' })
  expect(sendRemoteNotification).toHaveBeenCalledWith('ana', expect.objectContaining({ tipo: 'info' }))
  expect(useAuthStore.getState().user?.uid).toBe('ana')
})

it('keeps a name that was typed while his other phone, too, made his record', async () => {
  signIn('ana')
  await saveOwnProfile({ nombre: 'Ana Luna' })
  const [{ id } = {}] = await record('ana@correo.mx')
  const theirs = { id, user_id: 'ana', created_at: 1, correo_electronico: 'ana@correo.mx' }
  await database.receive({ usuarios: [{ ...theirs, nombre: 'ana', telefono: '442' }] })
  expect(await record('ana@correo.mx')).toMatchObject([{ nombre: 'Ana Luna', telefono: '442' }])
})

it('keeps what is typed without asking the account when there is no connection', async () => {
  signIn('ana')
  jest.spyOn(console, 'warn').mockImplementation()
  jest.mocked(thisDevice.reachability.cloudTime).mockRejectedValue(new Error('offline'))
  await saveOwnProfile({ nombre: 'Ana Luna' })
  expect(await record('ana@correo.mx')).toMatchObject([{ nombre: 'Ana Luna' }])
  expect(updateProfile).not.toHaveBeenCalled()
})

it("changes a collaborator's own record, and gives his account only pictures that all devices can open", async () => {
  signIn('beto')
  jest.mocked(savePicture).mockResolvedValueOnce('data:image/jpeg;base64,x')
  await saveOwnProfile({ photoUrl: 'file:///foto.jpg' })
  expect(await record('beto@correo.mx')).toMatchObject([
    { id: 'b', perfilId: 'caja', photoUrl: expect.stringMatching(/^data:/) },
  ])
  expect(updateProfile).not.toHaveBeenCalled()
  jest.mocked(savePicture).mockResolvedValueOnce('https://x/1')
  await saveOwnProfile({ photoUrl: 'file:///foto.jpg' })
  expect(updateProfile).toHaveBeenLastCalledWith(expect.anything(), { photoURL: 'https://x/1' })
})

it('leaves the name of a collaborator to the owner: under it stands what he does', async () => {
  signIn('beto')
  await expect(saveOwnProfile({ nombre: 'Ana' })).rejects.toThrow('lo cambia el dueño')
  expect(await record('beto@correo.mx')).toMatchObject([{ nombre: 'Beto' }])
})

it('leaves the record of a collaborator to the owner: one of his own would take his rights away', async () => {
  await write('test', (tx) => tx.delete(usuarios))
  signIn('beto')
  await expect(saveOwnProfile({ telefono: '442' })).rejects.toThrow('no termina de agregarte')
  const theirs = { id: 'z', user_id: 'ana', correo_electronico: 'beto@correo.mx', perfil_id: 'caja' }
  await database.receive({ usuarios: [theirs] })
  expect(await getPermissions()).toMatchObject({ ventas_crear: true })
})
