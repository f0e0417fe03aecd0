import { eq } from 'drizzle-orm'
import { database, db, write } from '../../database'
import { configuracionGlobal, type Empresa, empresas, tiendas } from '../../database/tables'
import { openCounter, signIn } from '../../session/testCounter'
import { companyColumns, readFields } from './empresaFields'
import { saveEmpresa } from './empresaService'

jest.mock('../../device/pictures', () => require('../../device/pictures.web'))

const records = {
  empresa: { nombre: 'Luna', telefono: '442', tipoNegocio: 'Taller', logoUrl: 'https://x/1' } as Empresa,
  configuracion: { nombreNegocio: 'Luna', tipoNegocio: 'Taller' } as never,
  tienda: { nombre: 'Luna', telefono: '442', direccion: 'Sur 8', foto_uri: null } as never,
}

it.each<[what: string, changes: object, own: object, settings: object, store: object]>([
  [
    'a telephone changes the store that has the same',
    { telefono: ' 55 ' },
    { telefono: '55' },
    {},
    { telefono: '55' },
  ],
  ['an emptied telephone stays at the store', { telefono: '' }, { telefono: '' }, {}, {}],
  [
    'a name renames all three',
    { nombre: 'Sol' },
    { nombre: 'Sol' },
    { nombreNegocio: 'Sol' },
    { nombre: 'Sol' },
  ],
  ['a kind of business is never taken away', { tipoNegocio: '' }, {}, {}, {}],
  [
    'a new kind goes to the settings too',
    { tipoNegocio: 'Ropa' },
    { tipoNegocio: 'Ropa' },
    { tipoNegocio: 'Ropa' },
    {},
  ],
  ['what nobody else keeps stays with the company', { ciudad: 'León' }, { ciudad: 'León' }, {}, {}],
  ['a store with an address of its own keeps it', { direccion: 'Norte 1' }, { direccion: 'Norte 1' }, {}, {}],
])('%s', (_, changes, own, settings, store) => {
  const columns = companyColumns(records, changes)
  expect(columns.own).toMatchObject(own)
  for (const [column, value] of Object.entries(settings)) expect(columns.settings[column]).toBe(value)
  expect(columns.store).toEqual(store)
})

it('moves the store along with its company, whose address it has in one line', () => {
  const empresa = { nombre: 'Luna', direccion: 'Sur 8', ciudad: 'Puebla', pais: 'México' } as Empresa
  const tienda = { nombre: 'Luna', direccion: 'Sur 8, Puebla, México' } as never
  expect(companyColumns({ empresa, tienda }, { direccion: 'Reforma 8' }).store).toEqual({
    direccion: 'Reforma 8, Puebla, México',
  })
  expect(companyColumns({ empresa, tienda }, { ciudad: 'León' }).store).toEqual({
    direccion: 'Sur 8, León, México',
  })
  // Only the city was told: it is no street.
  const young = { empresa: { ciudad: 'Puebla' } as Empresa, tienda: { direccion: 'Puebla' } as never }
  expect(readFields(young)).toMatchObject({ direccion: '', ciudad: 'Puebla' })
})

it('copies nothing between company and store that nobody typed', () => {
  const tienda = { nombre: 'Luna', telefono: '55', foto_uri: 'https://x/2', direccion: 'Sur 8' } as never
  const { own, store } = companyColumns(
    { empresa: { nombre: 'Luna' } as Empresa, tienda },
    { telefono: '442', slogan: 'Hola' },
  )
  expect([own, store]).toEqual([{ telefono: '442', slogan: 'Hola' }, {}])
})

it('fills the form from whatever knows the company', () => {
  expect(readFields({})).toMatchObject({ nombre: '', logoUrl: '' })
  expect(readFields({ ...records, empresa: undefined })).toMatchObject({
    nombre: 'Luna',
    telefono: '442',
    direccion: 'Sur 8',
    tipoNegocio: 'Taller',
  })
})

describe('in a shop', () => {
  beforeEach(async () => {
    await openCounter()
    signIn('ana')
  })
  const names = async () => (await db.select().from(tiendas)).map(({ nombre }) => nombre)

  it('makes the missing records, and keeps a store that was renamed', async () => {
    await saveEmpresa({ nombre: 'Luna', telefono: '442' })
    expect(await db.select().from(empresas)).toMatchObject([
      { nombre: 'Luna', telefono: '442', userId: 'ana' },
    ])
    expect(await db.select().from(configuracionGlobal)).toMatchObject([
      { nombreNegocio: 'Luna', telefonoNegocio: '442' },
    ])
    expect(await names()).toEqual(['Luna', 'norte'])
    await write('test', (tx) => tx.update(tiendas).set({ nombre: 'Mercado' }).where(eq(tiendas.id, 'centro')))
    await saveEmpresa({ nombre: 'Luna Nueva' })
    expect(await names()).toEqual(['Mercado', 'norte'])
    await expect(saveEmpresa({ nombre: ' ' })).rejects.toThrow('obligatorio')
  })

  it('gives company, settings and store one name when two phones save them first', async () => {
    // The store is known to both.
    await database.settleChanges((await database.takeChanges()).batch, 'arrived')
    await saveEmpresa({ nombre: 'Sol' })
    const [empresa] = await db.select().from(empresas)
    const [settings] = await db.select().from(configuracionGlobal)
    const theirs = { user_id: 'ana', created_at: 1 }
    await database.receive({
      empresas: [{ ...theirs, id: empresa!.id, nombre: 'Luna', telefono: '442' }],
      configuracion_global: [{ ...theirs, id: settings!.id, nombre_negocio: 'Luna' }],
      tiendas: [{ ...theirs, id: 'centro', store__id: 'centro', nombre: 'Luna' }],
    })
    expect(await db.select().from(empresas)).toMatchObject([{ nombre: 'Sol', telefono: '442' }])
    expect(await db.select().from(configuracionGlobal)).toMatchObject([{ nombreNegocio: 'Sol' }])
    expect(await names()).toEqual(['Sol', 'norte'])
  })
})
