import { startSession } from '../firebase/testing'

let session: Awaited<ReturnType<typeof startSession>>
let accounts: typeof import('./accounts')
let auth: typeof import('../firebase/firebase').auth

beforeAll(async () => {
  session = await startSession()
  accounts = require('./accounts')
  auth = require('../firebase/firebase').auth
})
afterAll(() => session.close())

const lupita = { displayName: 'Lupita Allende', email: 'lupita@electroallende.mx', password: 'Secreto12' }

it('registers an account with its name, and asks to confirm the address', async () => {
  await accounts.register(lupita)
  const { useAuthStore } = require('../business/useAuthStore') as typeof import('../business/useAuthStore')
  expect(useAuthStore.getState().user).toMatchObject({ email: lupita.email, displayName: 'Lupita Allende' })
  expect(session.cloud.mails.all).toEqual([
    expect.objectContaining({ to: lupita.email, subject: expect.stringMatching(/^Confirma/) }),
  ])
  await session.signOut()
})

it('lets the user in with the password that he chose by mail, and no longer with the old one', async () => {
  await accounts.sendPasswordReset(lupita.email)
  const code = new URLSearchParams(session.cloud.mails.all[0]!.link.split('?')[1]).get('oobCode')!
  const { confirmPasswordReset } = require('firebase/auth') as typeof import('firebase/auth')
  await confirmPasswordReset(auth, code, 'Nuevo12345')

  await expect(accounts.signInWithEmail(lupita.email, lupita.password)).rejects.toThrow()
  await accounts.signInWithEmail(lupita.email, 'Nuevo12345')
  expect(auth.currentUser?.email).toBe(lupita.email)
  const { useNotificationsStore } =
    require('../notifications/useNotificationsStore') as typeof import('../notifications/useNotificationsStore')
  expect(useNotificationsStore.getState().notifications).toMatchObject([{ titulo: 'Nuevo inicio de sesión' }])
})

it('says in Spanish what the cloud refused, and beside which field', async () => {
  const { registerProblem, resetProblem, signInProblem } =
    require('./signInProblems') as typeof import('./signInProblems')
  const said = (work: Promise<void>, describe: typeof signInProblem) =>
    work.then(() => 'nothing', describe) as Promise<unknown>

  expect(await said(accounts.signInWithEmail(lupita.email, 'x'), signInProblem)).toEqual({
    field: 'password',
    text: 'Contraseña incorrecta.',
  })
  expect(await said(accounts.signInWithEmail('nadie@x.mx', 'x'), signInProblem)).toEqual({
    field: 'email',
    text: 'Usuario no encontrado.',
  })
  expect(await said(accounts.register(lupita), registerProblem)).toEqual({
    field: 'email',
    text: 'El correo electrónico ya está en uso.',
  })
  expect(await said(accounts.sendPasswordReset('nadie@x.mx'), resetProblem)).toEqual({
    field: 'email',
    text: 'No existe ninguna cuenta registrada con este correo electrónico.',
  })
  await session.cloud.disconnect()
  expect(await said(accounts.signInWithEmail(lupita.email, 'x'), signInProblem)).toEqual({
    text: 'No hay conexión a internet. Revísala e inténtalo de nuevo.',
  })
  await session.cloud.reconnect()
})
