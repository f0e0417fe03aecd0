import { eq } from 'drizzle-orm'
import { deleteDoc, doc, getDocFromServer, setDoc, setLogLevel, Timestamp } from 'firebase/firestore'
import { type Cloud, startCloud } from '../../../../cloud/server'
import { dropTriggers } from '../../../database/file/prepareFile'
import { clientes } from '../../../database/tables'
import { openDataSet } from '../dataSet/dataSet'
import { readDataSet, updateDataSet } from '../dataSet/dataSetRow'
import { Pace } from '../run/pace'
import { sync } from '../run/sync'
import { Phone, register } from '../testPhone'

const DAY = 86_400_000

let cloud: Cloud
let owner: string
let phone: Phone

beforeAll(async () => {
  setLogLevel('silent')
  jest.spyOn(console, 'error').mockImplementation()
  jest.spyOn(console, 'warn').mockImplementation()
  cloud = await startCloud({ port: 0 })
  owner = await register(cloud, 'ana@example.com')
})
beforeEach(async () => {
  phone = await Phone.signIn(cloud, 'ana@example.com', ['clientes', 'perfiles'])
  await openDataSet(owner, {}, phone.device)
  await exchange()
})
afterEach(() => phone.close())
afterAll(() => cloud.close())

const exchange = () => sync(owner, phone.device)

const inCloud = (table: string, id: string) => doc(phone.device.firestore, table, id)

const addClient = (id: string) =>
  phone.database.write('add', (tx) => tx.insert(clientes).values({ id, nombre: id, userId: owner }))

const read = async (id: string) =>
  (await phone.database.db.select().from(clientes).where(eq(clientes.id, id)))[0]

it('stores many changes as they were sent, and goes on after a break', async () => {
  // Each second two clients and a profile were saved together.
  const start = Date.now() - 8000
  for (const second of [1, 2, 3, 4, 5, 6, 7]) {
    const saved = { user_id: owner, last_modified_at: Timestamp.fromMillis(start + second * 1000) }
    await setDoc(inCloud('clientes', `${second}a`), saved)
    await setDoc(inCloud('clientes', `${second}b`), saved)
    await setDoc(inCloud('perfiles', `${second}c`), saved)
  }
  await updateDataSet(phone.device, owner, { pulledAt: start })
  phone.device.pages = new Pace(4, 4, 4)

  const { receive } = phone.database
  const stored: string[] = []
  let isClosed = false
  jest.spyOn(phone.database, 'receive').mockImplementation(async (rows, deleted) => {
    if (stored.length === 2 && !isClosed) {
      isClosed = true
      throw new Error('The app was closed')
    }
    const ids = Object.values(rows).flatMap((records) => records.map(({ id }) => String(id)))
    stored.push(ids.sort().join(' '))
    await receive(rows, deleted)
  })
  await expect(exchange()).rejects.toThrow('The app was closed')
  const firstTry = (await readDataSet(phone.device))!.pulledAt
  await exchange()
  // Changes that were under way at the first try may have come later than those read after them.
  expect((await readDataSet(phone.device))!.pulledAt).toBe(firstTry)
  expect(stored).toEqual(['1a 1b 1c', '2a 2b 2c 3a 3b 3c', '4a 4b 4c', '5a 5b 5c 6a 6b 6c', '7a 7b 7c'])
})

it('sends its own changes while those of others take long to arrive', async () => {
  const before = Date.now() - 8000
  for (const second of [1, 2, 3, 4]) {
    const saved = { user_id: owner, last_modified_at: Timestamp.fromMillis(before + second * 1000) }
    await setDoc(inCloud('clientes', `slow ${second}`), saved)
  }
  await updateDataSet(phone.device, owner, { pulledAt: before })
  await addClient('own')
  phone.device.pages = new Pace(1, 1, 1)
  const { now } = Date
  let delay = 0
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() + delay)
  const { receive } = phone.database
  const wasSent: boolean[] = []
  jest.spyOn(phone.database, 'receive').mockImplementation(async (rows, deleted) => {
    wasSent.push(!!cloud.documents.get('clientes/own'))
    delay += 6000
    cloud.documents.ahead -= 6000
    await receive(rows, deleted)
  })
  await exchange()
  clock.mockRestore()
  cloud.documents.ahead += delay
  expect(wasSent.slice(0, 4)).toEqual([false, false, true, true])
})

it('drops, after 25 days away, what the cloud no longer remembers to be deleted, and keeps what was made here', async () => {
  await addClient('old')
  await exchange()
  await deleteDoc(inCloud('clientes', 'old'))
  await exchange()
  expect(await read('old')).toBeDefined()

  const { pulledAt } = (await readDataSet(phone.device))!
  await updateDataSet(phone.device, owner, { pulledAt: pulledAt! - 26 * DAY })
  await addClient('new')
  await phone.database.write('change', (tx) => tx.update(clientes).set({ telefono: '5512345678' }))
  await exchange()
  expect(await read('old')).toBeUndefined()
  expect(await read('new')).toBeDefined()
  expect((await getDocFromServer(inCloud('clientes', 'new'))).exists()).toBe(true)
  // What isn't there may not be read.
  await expect(getDocFromServer(inCloud('clientes', 'old'))).rejects.toThrow('permissions')
})

it('reads a table once more when an update brings a column that others have filled', async () => {
  const luis = { user_id: owner, telefono: '5512345678', last_modified_at: Timestamp.fromMillis(1) }
  for (const id of ['luis', 'rosa', 'saul']) await setDoc(inCloud('clientes', id), luis)
  await updateDataSet(phone.device, owner, { pulledAt: null })
  await exchange()
  await phone.database.write('change', (tx) =>
    tx.update(clientes).set({ nombre: 'Rosa' }).where(eq(clientes.id, 'rosa')),
  )

  await dropTriggers(phone.disk)
  await phone.disk.run('alter table clientes drop column telefono')
  await phone.restart()
  phone.device.pages = new Pace(2, 2, 2)
  expect(await read('saul')).toMatchObject({ telefono: null })
  await exchange()
  await phone.device.readingAgain
  expect(await read('saul')).toMatchObject({ telefono: '5512345678' })
  expect(await read('rosa')).toMatchObject({ telefono: '5512345678', nombre: 'Rosa' })
})

it('reads only what changed since the last pass, and once an hour what came very late', async () => {
  /** What a pass costs. Two of it tell the time and which tables have changed. */
  const cost = async () => {
    const before = cloud.documents.reads
    await exchange()
    return cloud.documents.reads - before - 2
  }
  for (let index = 0; index < 100; index++) await addClient(`imported ${index}`)
  await exchange()
  cloud.documents.ahead += 60_000
  await exchange()
  expect(await cost()).toBe(0)
  const other = await Phone.signIn(cloud, 'ana@example.com', ['clientes'])
  await openDataSet(owner, {}, other.device)
  await sync(owner, other.device)
  // Of two saves in one minute the first isn't read again with the second.
  for (const id of ['newer', 'newest']) {
    await other.database.write('add', (tx) => tx.insert(clientes).values({ id, nombre: 'x', userId: owner }))
    await sync(owner, other.device)
    expect(await cost()).toBe(1)
    expect(await read(id)).toBeDefined()
  }
  await other.close()

  const late = { user_id: owner, last_modified_at: Timestamp.now() }
  await setDoc(inCloud('clientes', 'late'), late)
  await exchange()
  expect(await read('late')).toBeUndefined()
  cloud.documents.ahead += 3_600_000
  await exchange()
  expect(await read('late')).toBeDefined()
})
