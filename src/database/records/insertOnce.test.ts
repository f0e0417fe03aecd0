import { deriveId } from '../../lib/ids'
import { createDatabase, type Database } from '../file/createDatabase'
import { openNodeDriver } from '../file/nodeDriver'
import { type CajaSesion, cajaSesion } from '../tables'

// The till of a store: whichever phone opens it first makes it.
const id = deriveId('caja', 'centro')

let counter: Database
let office: Database

beforeEach(async () => {
  ;[counter, office] = [1, 2].map(() => createDatabase({ version: 51, tables: [cajaSesion] })) as [
    Database,
    Database,
  ]
  for (const phone of [counter, office]) await phone.open(openNodeDriver())
})
afterEach(() => Promise.all([counter, office].map((phone) => phone.close())))

const openTill = (phone: Database, values: Partial<CajaSesion> = {}) =>
  phone.write('openTill', (tx) =>
    tx.insertOnce(cajaSesion, {
      id,
      tiendaId: 'centro',
      userId: 'ana',
      fondoInicial: 0,
      updatedAt: 0,
      createdAt: 100,
      efectivoEsperado: 0,
      tarjetaEsperado: 0,
      transferenciaEsperado: 0,
      ...values,
    }),
  )
const change = (phone: Database, values: Partial<CajaSesion>) =>
  phone.write('change', (tx) => tx.update(cajaSesion).set(values))
const till = async (phone: Database) => (await phone.db.select().from(cajaSesion))[0]

/** Gives what was sent. */
async function send(from: Database, to: Database) {
  const { batch, changes } = await from.takeChanges()
  await to.receive({ caja_sesion: changes.map(({ row }) => row!) })
  await from.settleChanges(batch, 'arrived')
  return changes.map(({ columns }) => columns)
}

it('joins what two phones have made', async () => {
  await openTill(counter, { createdAt: 200, efectivoEsperado: 80, tarjetaEsperado: 30 })
  await openTill(office, { createdAt: 100, efectivoEsperado: 70, fondoInicial: 500 })
  await send(counter, office)
  expect(await send(office, counter)).toEqual([['fondo_inicial', 'created_at']])
  const joined = { createdAt: 100, efectivoEsperado: 80, tarjetaEsperado: 30, fondoInicial: 500 }
  for (const phone of [counter, office]) expect(await till(phone)).toMatchObject(joined)

  // Opened once more it stays as it is, and nobody hears of it.
  await openTill(office, { createdAt: 300, fondoInicial: 900 })
  expect(await send(office, counter)).toEqual([])
})

it('lets what was typed into a record that was just made stand on both', async () => {
  await openTill(counter, { fondoInicial: 500, tarjetaEsperado: 30 })
  await openTill(office)
  await change(office, { fondoInicial: 300 })
  await send(counter, office)
  expect(await send(office, counter)).toEqual([['fondo_inicial']])
  for (const phone of [counter, office]) {
    expect(await till(phone)).toMatchObject({ fondoInicial: 300, tarjetaEsperado: 30 })
  }
})

it('lets a deleted record live when it is made again, with the new values', async () => {
  await openTill(counter, { fondoInicial: 500 })
  await change(counter, { isDeleted: true })
  await openTill(counter, { createdAt: 200 })
  expect(await till(counter)).toMatchObject({ isDeleted: false, createdAt: 200, fondoInicial: 0 })

  await change(counter, { isDeleted: true })
  await openTill(office, { createdAt: 300, tarjetaEsperado: 30 })
  await send(counter, office)
  await send(office, counter)
  const alive = { isDeleted: false, createdAt: 300, tarjetaEsperado: 30 }
  for (const phone of [counter, office]) expect(await till(phone)).toMatchObject(alive)
})

it('keeps what was made again when the old record or its deletion still comes', async () => {
  await openTill(counter, { fondoInicial: 500 })
  await send(counter, office)
  await office.write('delete', (tx) => tx.delete(cajaSesion))
  await openTill(office, { createdAt: 200 })
  await office.receive({ caja_sesion: [{ id, fondo_inicial: 500, created_at: 100 }] })
  await office.receive({}, { caja_sesion: [id] })
  expect(await till(office)).toMatchObject({ createdAt: 200, fondoInicial: 0 })
  expect(await send(office, counter)).toEqual(['all'])
})
