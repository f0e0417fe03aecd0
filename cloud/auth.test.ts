/*
 * Runs the real Firebase SDK against a local cloud to check registration, the links in mails and
 * signing in with Google. Each test gets a new cloud on a free port and one device connected to
 * it, so no accounts carry over. Links are taken from the cloud's own list of mails instead of a
 * mailbox.
 */
import {
  createUserWithEmailAndPassword,
  GoogleAuthProvider,
  sendEmailVerification,
  sendPasswordResetEmail,
  signInWithCredential,
  signInWithEmailAndPassword,
  signOut,
  updatePassword,
  updateProfile,
} from 'firebase/auth'
import { type Cloud, startCloud } from './server'
import { connectDevice, type Device, signUp } from './testing'

let cloud: Cloud
let device: Device

beforeEach(async () => {
  cloud = await startCloud({ port: 0 })
  device = connectDevice(cloud)
})
afterEach(async () => {
  await device.close()
  await cloud.close()
})

/**
 * The newest mail is expected at the front of the list. The address is put together at each call,
 * because the port differs from test to test.
 */
const newestLink = () => `${cloud.url}${cloud.mails.all[0]!.link}`

it('registers, signs in and tells what is wrong', async () => {
  const { auth } = device
  const register = (email: string, password: string) => createUserWithEmailAndPassword(auth, email, password)
  // Registered with capitals and used in lowercase below, which shows that case doesn't matter in
  // an address.
  await register('Ana@Example.com', 'secreto')
  await updateProfile(auth.currentUser!, { displayName: 'Ana Núñez' })
  await signOut(auth)

  await expect(register('ana@example.com', 'secreto')).rejects.toMatchObject({
    code: 'auth/email-already-in-use',
  })
  // "corto" has five characters, one fewer than the least allowed.
  await expect(register('eva@example.com', 'corto')).rejects.toMatchObject({ code: 'auth/weak-password' })
  await expect(register('eva', 'secreto')).rejects.toMatchObject({ code: 'auth/invalid-email' })
  await expect(signInWithEmailAndPassword(auth, 'ana@example.com', 'otro')).rejects.toMatchObject({
    code: 'auth/wrong-password',
  })
  const { user } = await signInWithEmailAndPassword(auth, 'ana@example.com', 'secreto')
  expect(user).toMatchObject({ email: 'ana@example.com', displayName: 'Ana Núñez', emailVerified: false })
})

it('confirms an address through the link in the mail', async () => {
  const user = await signUp(device, 'ana@example.com')
  await sendEmailVerification(user)
  expect(await (await fetch(newestLink())).text()).toContain('ana@example.com quedó confirmado')
  // The SDK keeps its own copy of the user, which learns of the confirmation only when it is
  // loaded again.
  await user.reload()
  expect(user.emailVerified).toBe(true)
})

it('sets a new password through the link in the mail, once', async () => {
  const { auth } = device
  await signUp(device, 'ana@example.com')
  await signOut(auth)
  await sendPasswordResetEmail(auth, 'ana@example.com')
  const choose = (password: string) =>
    fetch(newestLink(), { method: 'POST', body: new URLSearchParams({ password }) })
  // Opening the link only shows the form and doesn't use up the code, so the POST after it still
  // succeeds.
  expect(await (await fetch(newestLink())).text()).toContain('type="password"')
  expect((await choose('nuevo secreto')).status).toBe(200)
  // The first new password came with a new salt. The code still carries the old one and is
  // refused.
  expect((await choose('otro secreto')).status).toBe(400)

  await expect(signInWithEmailAndPassword(auth, 'ana@example.com', 'secreto')).rejects.toThrow()
  await signInWithEmailAndPassword(auth, 'ana@example.com', 'nuevo secreto')
})

it('signs in with a test account of Google, and keeps out who took its address before', async () => {
  const stranger = await signUp(device, 'ana@example.com')
  // Tokens tell the time in seconds.
  await new Promise((resolve) => setTimeout(resolve, 1000))
  const answer = await fetch(`${cloud.url}/google/accounts`, {
    method: 'POST',
    body: JSON.stringify({ name: 'Ana', email: 'ana@example.com' }),
  })
  const { idToken } = (await answer.json()) as { idToken: string }
  // A second device, so that the stranger stays signed in on the first and his session can be seen
  // to end.
  const phone = connectDevice(cloud)
  const { user } = await signInWithCredential(phone.auth, GoogleAuthProvider.credential(idToken))
  expect(user).toMatchObject({ email: 'ana@example.com', emailVerified: true })

  // His id token hasn't expired yet, but it was signed in an earlier second than the account's new
  // `validSince`.
  await expect(updatePassword(stranger, 'otro secreto')).rejects.toThrow()
  // The forced refresh fails with the code for an expired token, upon which the SDK signs him out
  // by itself.
  await expect(stranger.getIdToken(true)).rejects.toThrow()
  expect(device.auth.currentUser).toBeNull()
  await expect(signInWithEmailAndPassword(device.auth, 'ana@example.com', 'secreto')).rejects.toThrow()
  await phone.close()
})
