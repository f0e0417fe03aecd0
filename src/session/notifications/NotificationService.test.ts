import AsyncStorage from '@react-native-async-storage/async-storage'
import {
  addDoc,
  collection,
  disableNetwork,
  doc,
  enableNetwork,
  type Firestore,
  getDocs,
  serverTimestamp,
  setDoc,
  Timestamp,
  terminate,
} from 'firebase/firestore'
import { confirmEmail, connectAdmin, connectDevice, type Device, signUp } from '../../../cloud/testing'
import { startSession } from '../firebase/testing'

let session: Awaited<ReturnType<typeof startSession>>
let ownerId: string
/** Sends also what the access rules refuse by now, and older versions have left. */
let admin: Firestore
let beto: Device
let betoId: string
let app: typeof import('./NotificationService') &
  typeof import('./notificationInbox') &
  typeof import('./waitingNotices') &
  typeof import('./useNotificationsStore') &
  typeof import('../../database/cloud/cloudClock') &
  typeof import('../business/useDatabaseSelectionStore') &
  typeof import('../firebase/firebase')

const notificationsIn = (db: Firestore, uid: string) => collection(db, 'users', uid, 'notifications')
const received = async (db: Firestore, uid: string) =>
  (await getDocs(notificationsIn(db, uid))).docs.map((notification) => notification.data())
const inbox = () => app.useNotificationsStore.getState().notifications
/** Something that happens elsewhere. */
const send = (notice: object) =>
  addDoc(notificationsIn(admin, ownerId), { createdAt: serverTimestamp(), ...notice })
const arrival = async (titulo: string) => {
  while (inbox()[0]?.titulo !== titulo) await new Promise((resolve) => setTimeout(resolve, 20))
}
const lowStock = { titulo: 'Alerta de Bajo Stock', mensaje: 'Quedan 3', tipo: 'warning' as const }

beforeAll(async () => {
  session = await startSession()
  app = {
    ...require('./NotificationService'),
    ...require('./notificationInbox'),
    ...require('./waitingNotices'),
    ...require('./useNotificationsStore'),
    ...require('../../database/cloud/cloudClock'),
    ...require('../business/useDatabaseSelectionStore'),
    ...require('../firebase/firebase'),
  }
  ownerId = (await confirmEmail(await session.signUp('lupita@tienda.mx'), session.cloud)).uid
  await setDoc(doc(app.db, 'users', ownerId), { email: 'lupita@tienda.mx' })
  admin = connectAdmin(session.cloud)
  beto = connectDevice(session.cloud)
  betoId = (await confirmEmail(await signUp(beto, 'beto@correo.mx'), session.cloud)).uid
  await setDoc(doc(beto.db, 'users', betoId), { email: 'beto@correo.mx', confirmedEmail: 'beto@correo.mx' })
  await setDoc(doc(beto.db, 'users', betoId, 'businesses', ownerId), {})
})
beforeEach(() => app.useNotificationsStore.getState().clearAll())
afterAll(async () => {
  await terminate(admin)
  await beto.close()
  await session.close()
})

it('tells the owner and everybody he invited, each of them once', async () => {
  const guests = Array.from({ length: 11 }, (_, number) => `guest${number}@correo.mx`)
  for (const email of [...guests, 'lupita@tienda.mx', 'beto@correo.mx']) {
    const invitation = { owner_id: ownerId, guest_email: email }
    await setDoc(doc(app.db, 'invitations', `${ownerId}_${email}`), invitation)
  }
  // Whoever raises it may be without a connection for a while.
  await disableNetwork(app.db)
  const data = { screen: 'DetalleCorte', corteId: 'c1' }
  const mensaje = 'Quedan 3 '.repeat(300)
  // The date of this phone is a month ahead.
  const month = 30 * 86_400_000
  app.setAhead(-month)
  const sending = app.sendBusinessNotification(ownerId, { ...lowStock, mensaje, data })
  app.setAhead(0)
  await enableNetwork(app.db)
  await sending
  const notice = {
    ...lowStock,
    mensaje: mensaje.slice(0, 2000),
    businessId: ownerId,
    screen: 'DetalleCorte',
    corteId: 'c1',
    // Within minutes.
    fecha: expect.closeTo(Date.now() - month, -6),
    leida: false,
  }
  expect(await received(beto.db, betoId)).toEqual([expect.objectContaining(notice)])
  expect(await received(app.db, ownerId)).toEqual([expect.objectContaining(notice)])
})

it('brings once what several devices have noticed, each for itself', async () => {
  const stop = app.setupNotificationsSyncListener(ownerId)
  const told = (await received(app.db, ownerId)).length
  for (const mensaje of ['Va al 52%', 'Va al 55%']) {
    await app.sendBusinessNotification(ownerId, {
      titulo: 'Meta',
      mensaje,
      tipo: 'info',
      key: `${ownerId}-meta`,
    })
  }
  await send({ titulo: 'Después' })
  await arrival('Después')
  expect(inbox().map(({ titulo }) => titulo)).toEqual(['Después', 'Meta'])
  expect(await received(app.db, ownerId)).toHaveLength(told + 2)
  stop()
})

it('brings a new device no history, and later what has happened while the app was closed', async () => {
  await AsyncStorage.clear()
  await send({ titulo: 'Antes de empezar' })
  await send({ titulo: 'Hace un mes', createdAt: Timestamp.fromMillis(Date.now() - 31 * 86_400_000) })
  await send({ titulo: 'Deposita $500', createdAt: Timestamp.fromMillis(Date.UTC(2100, 0)) })
  await session.cloud.disconnect()
  const stop = app.setupNotificationsSyncListener(ownerId)
  await session.cloud.reconnect()
  await send({ titulo: 'Sin conexión' })
  await arrival('Sin conexión')
  expect(inbox()).toHaveLength(1)
  app.useNotificationsStore.getState().clearAll()
  while ((await received(app.db, ownerId)).some(({ titulo }) => /Hace un mes|Deposita/.test(titulo)));

  app.useDatabaseSelectionStore.getState().setSelectedOwnerId(ownerId)
  await send({ titulo: 'Corte', data: { screen: 'DetalleCorte', corteId: 'c2' }, businessId: ownerId })
  await send({ titulo: 'Otro negocio', businessId: betoId })
  await send({ mensaje: 'Sin título' })
  await send({ titulo: 'Raro', mensaje: 7, tipo: 'x', data: 'y' })
  await arrival('Raro')
  expect(inbox()).toMatchObject([
    { titulo: 'Raro', mensaje: '', tipo: 'info' },
    {
      titulo: 'Corte',
      mensaje: '',
      tipo: 'info',
      screen: 'DetalleCorte',
      corteId: 'c2',
      businessId: ownerId,
    },
  ])
  stop()
  const yesterday = Date.now() - 86_400_000
  await send({ titulo: 'Después de salir', fecha: yesterday })
  await send({ titulo: 'Más tarde' })
  await received(app.db, ownerId)
  expect(inbox()).toHaveLength(2)
  const stopAgain = app.setupNotificationsSyncListener(ownerId)
  await arrival('Más tarde')
  expect(inbox()).toMatchObject([
    { titulo: 'Más tarde' },
    { titulo: 'Después de salir', happenedAt: yesterday },
    { titulo: 'Raro' },
    { titulo: 'Corte' },
  ])
  stopAgain()
})

it('sends at the next start what waited when the app was closed, but nothing of another user', async () => {
  const notice = {
    to: ownerId,
    isOfBusiness: true,
    document: { titulo: 'Corte de ayer', businessId: ownerId },
  }
  // What the device can't read any more doesn't keep the next ones from waiting.
  await AsyncStorage.setItem('notices-to-send', '[{')
  await app.keepWaiting({ ...notice, id: 'mine', from: ownerId })
  await app.keepWaiting({ ...notice, id: 'theirs', from: 'somebody' })
  await app.sendWaiting(ownerId)
  expect((await received(beto.db, betoId)).filter(({ titulo }) => titulo === 'Corte de ayer')).toHaveLength(1)
  expect((await app.readWaiting()).map(({ id }) => id)).toEqual(['theirs'])
})

it('tells of a new login once, of each cut, and of nothing that is turned off here, whoever causes it', async () => {
  await AsyncStorage.clear()
  const stop = app.setupNotificationsSyncListener(ownerId)
  await received(app.db, ownerId)
  app.useNotificationsStore.getState().setMetasVentasAlertEnabled(false)
  app.notifyNewLogin('lupita@tienda.mx', ownerId)
  for (const mensaje of ['Centro', 'Norte']) {
    await send({ titulo: 'Corte', mensaje, alertSwitch: 'cierreCajaAlertEnabled' })
  }
  await send({ titulo: 'Meta', alertSwitch: 'metasVentasAlertEnabled' })
  await send({ titulo: 'Meta de antes' })
  await arrival('Meta de antes')
  expect(inbox().map(({ titulo }) => titulo)).toEqual([
    'Meta de antes',
    'Corte',
    'Corte',
    'Nuevo inicio de sesión',
  ])
  app.useNotificationsStore.getState().setMetasVentasAlertEnabled(true)
  stop()
})
