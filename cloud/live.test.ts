import {
  addDoc,
  collection,
  deleteDoc,
  disableNetwork,
  doc,
  enableNetwork,
  limit,
  onSnapshot,
  orderBy,
  type Query,
  query,
  serverTimestamp,
  setDoc,
  updateDoc,
  where,
} from 'firebase/firestore'
import { type Cloud, startCloud } from './server'
import { confirmEmail, connectDevice, type Device, signUp } from './testing'

let cloud: Cloud
let device: Device
let other: Device
let owner: string

beforeAll(async () => {
  cloud = await startCloud({ port: 0 })
  device = connectDevice(cloud)
  other = connectDevice(cloud)
  owner = (await confirmEmail(await signUp(device, 'ana@example.com'), cloud)).uid
  await other.auth.updateCurrentUser(device.auth.currentUser)
})
afterAll(async () => {
  await device.close()
  await other.close()
  await cloud.close()
})

/** Watches a query; `shows` waits until the server's result has these ids. */
function watch(watched: Query) {
  let ids = ''
  let check = () => {}
  const stop = onSnapshot(watched, { includeMetadataChanges: true }, ({ docs, metadata }) => {
    if (metadata.fromCache || metadata.hasPendingWrites) return
    ids = docs.map(({ id }) => id).join()
    check()
  })
  const shows = (expected: string) =>
    new Promise<void>((resolve, reject) => {
      const timer = setTimeout(() => reject(new Error(`shows "${ids}" instead of "${expected}"`)), 4000)
      check = () => {
        if (ids !== expected) return
        clearTimeout(timer)
        resolve()
      }
      check()
    })
  return { shows, stop }
}

it("shows another device's changes, and what leaves the result", async () => {
  const gastos = collection(other.db, 'gastos')
  const { shows, stop } = watch(
    query(collection(device.db, 'gastos'), where('user_id', '==', owner), where('pagado', '==', false)),
  )
  await shows('')
  await setDoc(doc(gastos, 'luz'), { user_id: owner, pagado: false })
  await setDoc(doc(gastos, 'agua'), { user_id: owner, pagado: false })
  await shows('agua,luz')
  await updateDoc(doc(gastos, 'luz'), { pagado: true })
  await shows('agua')
  await deleteDoc(doc(gastos, 'agua'))
  await shows('')
  stop()
})

it('fills a limited result up again', async () => {
  const notices = collection(device.db, 'users', owner, 'notifications')
  const notify = (fecha: number) =>
    setDoc(doc(notices, `n${fecha}`), { titulo: 'Corte', fecha, createdAt: serverTimestamp() })
  for (const fecha of [1, 2, 3]) await notify(fecha)
  const { shows, stop } = watch(query(notices, orderBy('fecha', 'desc'), limit(2)))
  await shows('n3,n2')
  await deleteDoc(doc(notices, 'n3'))
  await shows('n2,n1')
  await notify(4)
  await shows('n4,n2')
  stop()
})

it('comes back after a lost connection without what left the result meanwhile', async () => {
  const tiendas = collection(device.db, 'tiendas')
  for (const id of ['centro', 'norte']) await setDoc(doc(tiendas, id), { user_id: owner })
  const { shows, stop } = watch(query(tiendas, where('user_id', '==', owner)))
  await shows('centro,norte')

  await disableNetwork(device.db)
  await deleteDoc(doc(other.db, 'tiendas', 'centro'))
  await cloud.disconnect()
  const offline = addDoc(tiendas, { user_id: owner, nombre: 'Escrita sin red' })
  await cloud.reconnect()
  await enableNetwork(device.db)
  const { id } = await offline
  await shows([id, 'norte'].sort().join())
  stop()
}, 30_000)

it('ends a watch when the invitation is withdrawn', async () => {
  const guest = connectDevice(cloud)
  await confirmEmail(await signUp(guest, 'beto@example.com'), cloud)

  const invitation = doc(device.db, 'invitations', `${owner}_beto@example.com`)
  await setDoc(invitation, { owner_id: owner, guest_email: 'beto@example.com' })
  const watched = query(collection(guest.db, 'tiendas'), where('user_id', '==', owner))
  const ended = new Promise((resolve) => {
    onSnapshot(watched, () => deleteDoc(invitation), resolve)
  })
  expect(await ended).toMatchObject({ code: 'permission-denied' })
  await guest.close()
})
