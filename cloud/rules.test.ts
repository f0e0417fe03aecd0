import { getTableName } from 'drizzle-orm'
import { schema } from '../src/database/schema'
import { Access } from './access'
import { type Document, Documents } from './documents'
import { findEmulator, NOW, startEmulator } from './emulator'
import { allowsFile, type FileRequest, type User } from './rules'
import { type Fields, setField, toMicroseconds, type Value } from './values'

/** As long as Firebase makes them. */
const DORA = 'dora567890123456789012345678'
const USERS: Record<string, Exclude<User, 'admin'>> = {
  owner: { uid: 'ana', email: 'ana@x.mx', isConfirmed: true },
  guest: { uid: 'beto', email: 'Beto@x.mx', isConfirmed: true },
  unconfirmed: { uid: 'caro', email: 'caro@x.mx', isConfirmed: false },
  stranger: { uid: DORA, email: 'dora@x.mx', isConfirmed: true },
  nobody: null,
}
const EVERYBODY = Object.keys(USERS).join(' ')

type Content = Record<string, string | Value>

const fieldsOf = (content: Content): Fields =>
  Object.fromEntries(
    Object.entries(content).map(([name, value]) => [
      name,
      typeof value === 'string' ? { stringValue: value } : value,
    ]),
  )
const inDays = (days: number): Value => ({
  timestampValue: toMicroseconds(new Date(Date.now() + days * 86_400_000).toISOString()),
})
const whole = (value: number): Value => ({ integerValue: `${value}` })
const map = (fields: Fields): Value => ({ mapValue: { fields } })
const noteOf = (device: string) => `sync_metadata/ana/devices/${device}`
const OLD_SIGNAL: Content = { last_updated: NOW, force_refresh_ms: whole(5), updated_by: 'device' }
const SIGNAL: Content = { ...OLD_SIGNAL, counted_ms: whole(5) }
const invitation = (guest_email: string, owner_id = 'ana') => ({ owner_id, guest_email })

const DELETED: Content = { is_deleted: { booleanValue: true } }

const STORED = Object.entries<Content>({
  'clientes/c1': { user_id: 'ana', nombre: 'Luz' },
  'clientes/c2': { user_id: 'ana', ...DELETED, expire_at: inDays(9) },
  'clientes/doras': { user_id: DORA },
  'movimiento_historial/h1': { user_id: 'ana', descripcion: 'Cobró $100' },
  'cortes_historicos/k1': {
    user_id: 'ana',
    tienda_id: 'centro',
    efectivo: '100',
    created_at: { timestampValue: '2026-03-04T05:06:07.089123Z' },
  },
  'cortes_historicos/k2': { user_id: 'ana', tienda_id: '', efectivo: '100' },
  'perfiles/p1': { user_id: 'ana' },
  'usuarios/beto': { user_id: 'ana', nombre: 'Beto', perfil_id: 'p1', correo_electronico: 'beto@x.mx' },
  [noteOf('tables')]: { clientes: whole(7), times: map({ clientes: inDays(-1), marcas: inDays(-2) }) },
  'invitations/ana_beto@x.mx': invitation('beto@x.mx'),
  'invitations/ana_caro@x.mx': invitation('caro@x.mx'),
  'invitations/ana_eva@x.mx': invitation('eva@x.mx'),
  'users/ana': { email: 'ana@x.mx' },
  'users/beto': { email: 'beto@x.mx', confirmedEmail: 'beto@x.mx' },
  'users/beto/businesses/ana': {},
  'users/caro': { email: 'caro@x.mx', nombreNegocio: 'Caro' },
  'users/caro/businesses/ana': {},
  [`users/${DORA}`]: { email: 'dora@x.mx', confirmedEmail: 'dora@x.mx' },
  [`users/${DORA}/businesses/ana`]: {},
  'users/eva': { email: 'eva@x.mx', confirmedEmail: 'eva@x.mx' },
})

/** What somebody tries: a document to get, a collection to list with equal fields, or fields to write into a document. */
type Action =
  | { get: string }
  | { list: string; equal: Content }
  /** Without fields it is deleted. */
  | { write: string; fields: Content | null }

const get = (path: string): Action => ({ get: path })
const list = (collection: string, equal: Content = {}): Action => ({ list: collection, equal })
const write = (path: string, fields: Content | null): Action => ({ write: path, fields })
/** As the app sends records. */
const save = (path: string, fields: Content) => write(path, { ...fields, last_modified_at: NOW })

const notice = { titulo: 'Corte', businessId: 'ana', createdAt: NOW }
const OWN_NOTICE: Content = { titulo: 'Nuevo inicio de sesión', createdAt: NOW }
const notify = (uid: string, more: Content = {}) =>
  write(`users/${uid}/notifications/n1`, { ...notice, ...more })

const picture = (name: string, upload = { size: 1e6, contentType: 'image/jpeg' }) => ({
  method: 'create' as const,
  isStored: false,
  name,
  upload,
})

const CASES: [name: string, allowed: string, action: Action][] = [
  // business records
  ['read a record', 'owner guest', get('clientes/c1')],
  ['read a record that is missing', '', get('clientes/c3')],
  ['list the records of the business', 'owner guest', list('clientes', { user_id: 'ana' })],
  ['list the records of all businesses', '', list('clientes')],
  ['create a record', 'owner guest', save('clientes/new', { user_id: 'ana' })],
  ['date a record ahead', '', write('clientes/new', { user_id: 'ana', last_modified_at: inDays(9) })],
  ['create a record without an owner', '', save('clientes/new', { nombre: 'Luz' })],
  ['change a record', 'owner guest', save('clientes/c1', { nombre: 'Sol' })],
  ['mark a record as deleted', 'owner guest', save('clientes/c1', { ...DELETED, expire_at: inDays(30) })],
  ['let a deleted record end at once', '', save('clientes/c1', { ...DELETED, expire_at: inDays(0) })],
  ['let a record end that is not deleted', '', save('clientes/c1', { expire_at: inDays(30) })],
  ['create a record with an end', '', save('clientes/new', { user_id: 'ana', expire_at: inDays(30) })],
  ['restore a record and leave its end', '', save('clientes/c2', { is_deleted: { booleanValue: false } })],
  ['change a deleted record', 'owner guest', save('clientes/c2', { nombre: 'Sol' })],
  ['remove a record for good', 'owner', write('clientes/c1', null)],
  ['give a record away', '', save('clientes/c1', { user_id: DORA })],
  ['take a record into his own business', '', save('clientes/c1', { user_id: 'beto' })],
  ['take an id that others need', '', save(`caja_sesion/${DORA}-caja`, { user_id: 'ana' })],
  ['use an id of his own', 'stranger', save(`caja_sesion/${DORA}-caja`, { user_id: DORA })],
  ["take over a stranger's record", '', save('clientes/doras', { user_id: 'ana' })],
  ['use a collection that the app does not have', '', save('otros/o1', { user_id: 'ana' })],

  // history
  ['add to the audit trail', 'owner guest', save('movimiento_historial/new', { user_id: 'ana' })],
  ['send an entry of it again', 'owner guest', save('movimiento_historial/h1', {})],
  ['rewrite an entry', 'owner', save('movimiento_historial/h1', { descripcion: 'Cobró $10' })],
  ['hide an entry', 'owner', save('movimiento_historial/h1', { is_deleted: { booleanValue: true } })],
  ['cut the till', 'owner guest', save('cortes_historicos/new', { user_id: 'ana' })],
  ['change what a cut counted', 'owner', save('cortes_historicos/k1', { efectivo: '10' })],
  ['change when its shift began', 'owner', save('cortes_historicos/k1', { created_at: inDays(-9) })],
  [
    'send a cut again',
    'owner guest',
    save('cortes_historicos/k1', { created_at: { timestampValue: '2026-03-04T05:06:07.089000Z' } }),
  ],
  ['give a cut its missing store', 'owner guest', save('cortes_historicos/k2', { tienda_id: 'centro' })],
  ['move a cut to another store', 'owner', save('cortes_historicos/k1', { tienda_id: 'norte' })],

  // what a collaborator may do
  ['read the access profiles', 'owner guest', list('perfiles', { user_id: 'ana' })],
  ['change an access profile', 'owner', save('perfiles/p1', { nombre: 'Todo' })],
  ['grant a store', 'owner', save('user_tiendas/new', { user_id: 'ana' })],
  ["correct a collaborator's telephone number", 'owner guest', save('usuarios/beto', { telefono: '442' })],
  ['give him a long one', 'owner', save('usuarios/beto', { telefono: '4'.repeat(101) })],
  ['give him a picture', 'owner guest', save('usuarios/beto', { photo_url: 'x'.repeat(200_000) })],
  ['give him a huge picture', 'owner', save('usuarios/beto', { photo_url: 'x'.repeat(200_001) })],
  ['give him a text for a time', 'owner', save('usuarios/beto', { created_at: 'x' })],
  ["change a collaborator's name", 'owner', save('usuarios/beto', { nombre: 'Alberto' })],
  ['give a collaborator another profile', 'owner', save('usuarios/beto', { perfil_id: 'p2' })],
  ['give a collaborator another address', 'owner', save('usuarios/beto', { correo_electronico: 'x@x.mx' })],
  ['mark a collaborator as deleted', 'owner', save('usuarios/beto', { ...DELETED, expire_at: inDays(30) })],
  ['add a collaborator', 'owner', save('usuarios/new', { user_id: 'ana', perfil_id: 'p1' })],
  ['delete a collaborator', 'owner', write('usuarios/beto', null)],

  // the synchronisation's signal and notes
  ['signal a change', 'owner guest', write('sync_metadata/ana', SIGNAL)],
  ['signal as older versions do', 'owner guest', write('sync_metadata/ana', OLD_SIGNAL)],
  ['signal with more than a signal has', '', write('sync_metadata/ana', { ...SIGNAL, nota: 'x' })],
  ['signal with a text for a time', '', write('sync_metadata/ana', { ...SIGNAL, force_refresh_ms: '5' })],
  ['take the signal away', '', write('sync_metadata/ana', null)],
  ['watch for changes', 'owner guest', get('sync_metadata/ana')],

  ['note what a device has sent', 'owner guest', write(noteOf('d1'), { batch: 'b1', upTo: whole(3) })],
  ['note a map for a batch', '', write(noteOf('shared'), { batch: map({ a: whole(1) }) })],
  ['note a long text', '', write(noteOf('shared'), { batch: 'x'.repeat(101) })],
  ['see what a device has sent', 'owner guest', get(noteOf('d2'))],
  ['learn the names of the devices', '', list('sync_metadata/ana/devices')],
  ['take a note away', '', write(noteOf('shared'), null)],
  ['count a batch', 'owner guest', write(noteOf('tables'), { clientes: whole(8), 'times.clientes': NOW })],
  ['count with a text', '', write(noteOf('tables'), { clientes: 'x' })],
  ['count a table that the app does not have', '', write(noteOf('tables'), { otros: whole(1) })],
  ['date a batch ahead', '', write(noteOf('tables'), { times: map({ clientes: inDays(9) }) })],

  // invitations
  ['list the invitations of the business', 'owner guest', list('invitations', { owner_id: 'ana' })],
  ['list the invitations of an address', 'unconfirmed', list('invitations', { guest_email: 'caro@x.mx' })],
  ['list all invitations', '', list('invitations')],
  ['invite', 'owner', write('invitations/ana_ivo@x.mx', { ...invitation('ivo@x.mx'), created_at: NOW })],
  [
    'invite without a confirmed address',
    '',
    write('invitations/caro_ivo@x.mx', invitation('ivo@x.mx', 'caro')),
  ],
  ['invite under another id', '', write('invitations/ana_ivo@x.mx', invitation('dora@x.mx'))],
  ['invite with words', '', write('invitations/ana_ivo@x.mx', { ...invitation('ivo@x.mx'), nota: 'x' })],
  ['withdraw an invitation', 'owner', write('invitations/ana_beto@x.mx', null)],
  ['withdraw an invitation that is gone', 'owner', write('invitations/ana_ivo@x.mx', null)],

  // users and their notices
  ['read a user', 'owner guest unconfirmed stranger', get('users/ana')],
  ['find a user by address', 'owner guest unconfirmed stranger', list('users', { email: 'ana@x.mx' })],
  ['list all users', '', list('users')],
  ['register an address', 'owner', write('users/ana', { email: 'ana@x.mx' })],
  ['register the address of somebody else', '', write('users/ana', { email: 'beto@x.mx' })],
  [
    'register an address as confirmed',
    'owner',
    write('users/ana', { email: 'ana@x.mx', confirmedEmail: 'ana@x.mx' }),
  ],
  [
    'register an address as confirmed that is not',
    '',
    write('users/caro', { email: 'caro@x.mx', confirmedEmail: 'caro@x.mx' }),
  ],
  ['register with more than that', '', write(`users/${DORA}`, { email: 'dora@x.mx', nombre: 'x' })],
  [
    'register again in an older account',
    'unconfirmed',
    write('users/caro', { email: 'caro@x.mx', updatedAt: NOW }),
  ],
  ['register with a text for a time', '', write('users/ana', { email: 'ana@x.mx', updatedAt: 'x' })],
  ['read push tokens', 'owner', list('users/ana/tokens')],
  ['receive pushes', 'owner', write('users/ana/tokens/t1', { token: 't1' })],
  ['receive pushes for an address not confirmed', '', write('users/caro/tokens/t1', { token: 't1' })],
  ['note that he has opened a business', 'guest', write('users/beto/businesses/dora', {})],
  ['note it without a confirmed address', '', write('users/caro/businesses/dora', {})],
  ['see whose businesses somebody has opened', 'guest', list('users/beto/businesses')],
  ['read notices', 'owner', list('users/ana/notifications')],
  ['notify the owner', 'owner guest', notify('ana')],
  ['notify himself without a confirmed address', '', write('users/caro/notifications/n1', OWN_NOTICE)],
  [
    'notify himself from another time',
    '',
    write('users/ana/notifications/n1', { ...OWN_NOTICE, createdAt: inDays(1) }),
  ],
  [
    'notify a collaborator',
    'owner guest',
    notify('beto', {
      mensaje: 'Caja 1',
      tipo: 'info',
      screen: 'DetalleCorte',
      corteId: { nullValue: null },
      fecha: { integerValue: '1' },
      leida: { booleanValue: false },
      data: { mapValue: { fields: { corteId: { stringValue: 'c1' } } } },
    }),
  ],
  ['notify somebody invited who has not confirmed his address', '', notify('caro')],
  ['notify somebody invited who never opened the business', '', notify('eva')],
  ['notify somebody who is no longer invited', 'stranger', notify(DORA)],
  ['notify with a long text', '', notify('beto', { mensaje: 'x'.repeat(2001) })],
  [
    'notify with a list for a title',
    '',
    notify('beto', { titulo: { arrayValue: { values: [{ stringValue: 'x' }] } } }),
  ],
  ['notify with more than a notice has', '', notify('beto', { nota: 'x' })],
  [
    'notify with more than a link needs',
    '',
    notify('beto', { data: { mapValue: { fields: { nota: { stringValue: 'x' } } } } }),
  ],
  ['notify from another time', '', notify('beto', { createdAt: inDays(1) })],

  // published with each version
  ['read the newest version', EVERYBODY, get('config/app_version')],
  ['publish a version', '', write('appConfig/androidUpdate', { latestVersion: '9' })],
]

describe('the local cloud', () => {
  const time = new Date().toISOString().replace('Z', '000Z')
  const toDocument = (path: string, fields: Fields): Document => ({
    path,
    fields: Object.entries(fields).reduce((all, [name, value]) => {
      setField(all, name.split('.'), value === NOW ? { timestampValue: time } : value)
      return all
    }, {}),
    createTime: time,
    updateTime: time,
  })
  const documents = new Documents()
  documents.commit(
    STORED.map(([path, content]) => ({ path, after: toDocument(path, fieldsOf(content)) })),
    '',
  )

  function allows(user: User, action: Action): boolean {
    const access = new Access(documents, user)
    if ('get' in action) return access.canGet(action.get)
    if ('list' in action) {
      const equal = Object.entries(fieldsOf(action.equal))
      const filters = equal.map(([name, value]) => ({ field: [name], op: 'EQUAL', value }))
      return access.canList({ collection: action.list, filters, order: [], limit: 10 })
    }
    const { write: path, fields } = action
    const before = documents.get(path)
    const after = fields ? toDocument(path, { ...before?.fields, ...fieldsOf(fields) }) : undefined
    try {
      access.checkWrite(!after ? 'delete' : before ? 'update' : 'create', { path, before, after })
      return true
    } catch {
      return false
    }
  }

  it('keeps every table but the stock, which each device counts by itself', () => {
    const isRefused = (table: string) =>
      !allows(USERS.owner!, write(`${table}/new`, { user_id: 'ana' })) ||
      !allows(USERS.owner!, write(noteOf('tables'), { [table]: whole(1) })) ||
      allows(USERS.owner!, write(noteOf('tables'), { [table]: 'x' }))
    expect(schema.tables.map(getTableName).filter(isRefused)).toEqual(['stock_por_tienda'])
  })

  it.each(CASES)('asked who may %s: %s', (_, expected, action) => {
    const allowed = Object.keys(USERS).filter((name) => allows(USERS[name]!, action))
    expect(allowed.join(' ')).toBe(expected)
  })
})

// Where the Google Cloud CLI has brought Firestore's own emulator along.
const itWithEmulator = findEmulator() ? it : it.skip

itWithEmulator(
  "Firestore's emulator reads the rules as the local cloud does",
  async () => {
    const emulator = await startEmulator('firestore.rules')
    const store = () =>
      emulator.commit(
        'admin',
        STORED.map(([path, content]) => ({ path, fields: fieldsOf(content) })),
      )
    async function allows(user: User, action: Action) {
      if ('get' in action) return emulator.get(user, action.get)
      if ('list' in action) return emulator.list(user, action.list, fieldsOf(action.equal))
      const { write: path, fields } = action
      const isDone = await emulator.commit(user, [{ path, fields: fields && fieldsOf(fields) }])
      if (isDone) await emulator.commit('admin', [{ path, fields: null }])
      if (isDone) await store()
      return isDone
    }
    try {
      await store()
      for (const [name, expected, action] of CASES) {
        const allowed: string[] = []
        for (const user in USERS) if (await allows(USERS[user]!, action)) allowed.push(user)
        expect([name, allowed.join(' ')]).toEqual([name, expected])
      }
    } finally {
      emulator.stop()
    }
  },
  120_000,
)

it.each<[string, string, Omit<FileRequest, 'user'>]>([
  ['upload a logo', 'owner', picture('empresas/ana/l.jpg')],
  ['upload a portrait', 'owner', picture('profile_images/ana_1.jpg', { size: 1, contentType: 'image/png' })],
  ['upload a huge picture', '', picture('images/ana/i.jpg', { size: 1.1e7, contentType: 'image/jpeg' })],
  ['upload a program', '', picture('images/ana/i.html', { size: 1, contentType: 'text/html' })],
  ['replace a picture', '', { ...picture('stores/ana/s.jpg'), isStored: true }],
  ['read a picture by its name', 'owner', { method: 'get', name: 'stores/ana/s.jpg', isStored: true }],
  ['delete a picture', '', { method: 'delete', name: 'stores/ana/s.jpg', isStored: true }],
])('who may %s: %s', (_, expected, request) => {
  const allowed = Object.keys(USERS).filter((name) => allowsFile({ user: USERS[name]!, ...request }))
  expect(allowed.join(' ')).toBe(expected)
})
