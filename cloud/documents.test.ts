import {
  arrayRemove,
  arrayUnion,
  collection,
  deleteField,
  doc,
  documentId,
  getCountFromServer,
  getDoc,
  getDocs,
  increment,
  limit,
  orderBy,
  query,
  runTransaction,
  serverTimestamp,
  setDoc,
  startAfter,
  Timestamp,
  updateDoc,
  where,
  writeBatch,
} from 'firebase/firestore'
import { type Cloud, startCloud } from './server'
import { connectDevice, type Device, signUp } from './testing'

let cloud: Cloud
let device: Device
let owner: string

beforeAll(async () => {
  cloud = await startCloud({ port: 0 })
  device = connectDevice(cloud)
  owner = (await signUp(device, 'ana@example.com')).uid
})
afterAll(async () => {
  await device.close()
  await cloud.close()
})

const clienteRef = (id: string) => doc(device.db, 'clientes', id)
const read = async (id: string) => (await getDoc(clienteRef(id))).data()

it('keeps every kind of value, also with accents', async () => {
  const cliente = {
    user_id: owner,
    nombre: 'Añejo & Cía. 🌶️ "Ñandú"',
    saldo: 12.5,
    visitas: 3,
    activo: true,
    nota: null,
    alta: Timestamp.fromMillis(1_700_000_000_123),
    datos: { 'odd key.x': [1, 'dos', { tres: 3 }] },
  }
  await setDoc(clienteRef('valores'), cliente)
  expect(await read('valores')).toEqual(cliente)
})

it('merges, changes single fields and computes on the server', async () => {
  await setDoc(clienteRef('c1'), {
    user_id: owner,
    nombre: 'Ana',
    datos: { a: 1, b: 2 },
    visitas: 1,
    notas: ['x'],
  })
  await setDoc(clienteRef('c1'), { telefono: '55', datos: { c: 3 } }, { merge: true })
  await updateDoc(clienteRef('c1'), {
    'datos.a': deleteField(),
    visitas: increment(2),
    notas: arrayUnion('x', 'y'),
    visto: serverTimestamp(),
  })
  await updateDoc(clienteRef('c1'), { notas: arrayRemove('x') })

  const { visto, ...rest } = (await read('c1'))!
  expect(rest).toEqual({
    user_id: owner,
    nombre: 'Ana',
    telefono: '55',
    datos: { b: 2, c: 3 },
    visitas: 3,
    notas: ['y'],
  })
  expect(Math.abs(visto.toMillis() - Date.now())).toBeLessThan(5000)
})

it('applies a batch whole or not at all', async () => {
  const batch = writeBatch(device.db)
  batch.set(clienteRef('entero'), { user_id: owner })
  batch.update(clienteRef('falta'), { nombre: 'Nadie' })
  // Nobody owns a record that doesn't exist, so nobody may change it.
  await expect(batch.commit()).rejects.toMatchObject({ code: 'permission-denied' })
  const found = await getDocs(query(collection(device.db, 'clientes'), where('user_id', '==', owner)))
  expect(found.docs.map(({ id }) => id)).not.toContain('entero')
})

it('repeats a transaction when another device was faster', async () => {
  await setDoc(clienteRef('contador'), { user_id: owner, n: 0 })
  const addOne = () =>
    runTransaction(device.db, async (transaction) => {
      const { n } = (await transaction.get(clienteRef('contador'))).data() as { n: number }
      transaction.update(clienteRef('contador'), { n: n + 1 })
    })
  await Promise.all([addOne(), addOne(), addOne()])
  expect(await read('contador')).toMatchObject({ n: 3 })
})

describe('a large collection', () => {
  const marcas = () => collection(device.db, 'marcas')
  const ofOwner = () => where('user_id', '==', owner)
  const start = 1_700_000_000_000

  beforeAll(async () => {
    const batch = writeBatch(device.db)
    for (let n = 0; n < 500; n++) {
      batch.set(doc(marcas(), `m${String(n).padStart(3, '0')}`), {
        user_id: owner,
        nombre: `Marca número ${n}`,
        last_modified_at: Timestamp.fromMillis(start + (n >> 1)),
      })
    }
    await batch.commit()
  }, 20_000)

  it('is read page by page in the order of the names', async () => {
    const page = query(marcas(), ofOwner(), orderBy(documentId()), limit(300))
    const first = await getDocs(page)
    const second = await getDocs(query(page, startAfter(first.docs.at(-1))))
    const ids = [...first.docs, ...second.docs].map(({ id }) => id)
    expect(ids).toHaveLength(500)
    expect(ids).toEqual([...new Set(ids)].sort())
  })

  it('is read from a time on, page by page, though documents share a time', async () => {
    const changed = query(
      marcas(),
      ofOwner(),
      where('last_modified_at', '>', Timestamp.fromMillis(start + 199)),
      orderBy('last_modified_at'),
      orderBy(documentId()),
      limit(51),
    )
    const first = await getDocs(changed)
    const second = await getDocs(query(changed, startAfter(first.docs.at(-1))))
    expect(first.docs[0]!.id).toBe('m400')
    expect(second.docs[0]!.id).toBe('m451')
    expect(second.docs.at(-1)!.id).toBe('m499')
  })

  it('is counted', async () => {
    expect((await getCountFromServer(query(marcas(), ofOwner()))).data().count).toBe(500)
  })

  it.each([
    ['without an index for it', () => query(marcas(), ofOwner(), orderBy('nombre')), 'failed-precondition'],
    ['of all owners', () => query(marcas(), orderBy(documentId())), 'permission-denied'],
    [
      'whose order begins elsewhere than its inequality',
      () => query(marcas(), ofOwner(), where('nombre', '>', 'M'), orderBy('last_modified_at')),
      'invalid-argument',
    ],
  ])('refuses a query %s, as a Firebase project would', async (_, search, code) => {
    await expect(getDocs(search())).rejects.toMatchObject({ code })
  })
})
