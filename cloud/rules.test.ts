import { Access } from './access'
import { Documents } from './documents'
import { allowsFile, type User } from './rules'
import type { Fields } from './values'

const USERS: Record<string, User> = {
  owner: { uid: 'ana', email: 'ana@x.mx', isConfirmed: true },
  guest: { uid: 'beto', email: 'Beto@x.mx', isConfirmed: true },
  unconfirmed: { uid: 'caro', email: 'caro@x.mx', isConfirmed: false },
  stranger: { uid: 'dora', email: 'dora@x.mx', isConfirmed: true },
  nobody: null,
}
const EVERYBODY = Object.keys(USERS).join(' ')

const fieldsOf = (texts: Record<string, string>): Fields =>
  Object.fromEntries(Object.entries(texts).map(([name, stringValue]) => [name, { stringValue }]))
const invitation = (guest_email: string) => ({ owner_id: 'ana', guest_email })

const STORED: Record<string, Record<string, string>> = {
  'clientes/c1': { user_id: 'ana', nombre: 'Luz' },
  'clientes/doras': { user_id: 'dora' },
  'perfiles/p1': { user_id: 'ana' },
  'usuarios/beto': { user_id: 'ana', nombre: 'Beto', perfil_id: 'p1', correo_electronico: 'beto@x.mx' },
  'invitations/ana_beto@x.mx': invitation('beto@x.mx'),
  'invitations/ana_caro@x.mx': invitation('caro@x.mx'),
  'users/ana': { email: 'ana@x.mx' },
  'users/beto': { email: 'beto@x.mx' },
  'users/dora': { email: 'dora@x.mx' },
}
const documents = new Documents()
documents.commit(
  Object.entries(STORED).map(([path, texts]) => ({
    path,
    after: { path, fields: fieldsOf(texts), createTime: '', updateTime: '' },
  })),
  '',
)

type Action = (user: User) => boolean

const get =
  (path: string): Action =>
  (user) =>
    new Access(documents, user).canGet(path)

const list =
  (collection: string, equal: Record<string, string> = {}): Action =>
  (user) =>
    new Access(documents, user).canList({
      collection,
      filters: Object.entries(fieldsOf(equal)).map(([name, value]) => ({
        field: [name],
        op: 'EQUAL',
        value,
      })),
      order: [],
      limit: 10,
    })

const write =
  (path: string, changes: Record<string, string> | null): Action =>
  (user) => {
    const before = documents.get(path)
    const after = changes && {
      path,
      fields: { ...before?.fields, ...fieldsOf(changes) },
      createTime: '',
      updateTime: '',
    }
    try {
      const method = !after ? 'delete' : before ? 'update' : 'create'
      new Access(documents, user).checkWrite(method, { path, before, after: after ?? undefined })
      return true
    } catch {
      return false
    }
  }

const notice = { titulo: 'Corte', businessId: 'ana' }

it.each<[string, string, Action]>([
  // business records
  ['read a record', 'owner guest', get('clientes/c1')],
  ['list the records of the business', 'owner guest', list('clientes', { user_id: 'ana' })],
  ['list the records of all businesses', '', list('clientes')],
  ['create a record', 'owner guest', write('clientes/new', { user_id: 'ana' })],
  ['create a record without an owner', '', write('clientes/new', { nombre: 'Luz' })],
  ['change a record', 'owner guest', write('clientes/c1', { nombre: 'Sol' })],
  ['delete a record', 'owner guest', write('clientes/c1', null)],
  ['give a record away', '', write('clientes/c1', { user_id: 'dora' })],
  ["take over a stranger's record", '', write('clientes/doras', { user_id: 'ana' })],
  ['use a collection that the app does not have', '', write('otros/o1', { user_id: 'ana' })],

  // what a collaborator may do
  ['read the access profiles', 'owner guest', list('perfiles', { user_id: 'ana' })],
  ['change an access profile', 'owner', write('perfiles/p1', { nombre: 'Todo' })],
  ['grant a store', 'owner', write('user_tiendas/new', { user_id: 'ana' })],
  ["correct a collaborator's name", 'owner guest', write('usuarios/beto', { nombre: 'Alberto' })],
  ['give a collaborator another profile', 'owner', write('usuarios/beto', { perfil_id: 'p2' })],
  ['give a collaborator another address', 'owner', write('usuarios/beto', { correo_electronico: 'x@x.mx' })],
  ['add a collaborator', 'owner', write('usuarios/new', { user_id: 'ana', perfil_id: 'p1' })],
  ['delete a collaborator', 'owner', write('usuarios/beto', null)],

  ['signal a change', 'owner guest', write('sync_metadata/ana', { updated_by: 'device' })],
  ['watch for changes', 'owner guest', get('sync_metadata/ana')],

  // invitations
  ['list the invitations of the business', 'owner guest', list('invitations', { owner_id: 'ana' })],
  ['list the invitations of an address', 'unconfirmed', list('invitations', { guest_email: 'caro@x.mx' })],
  ['list all invitations', '', list('invitations')],
  ['invite', 'owner', write('invitations/ana_eva@x.mx', invitation('eva@x.mx'))],
  ['invite under another id', '', write('invitations/ana_eva@x.mx', invitation('dora@x.mx'))],
  ['withdraw an invitation', 'owner', write('invitations/ana_beto@x.mx', null)],
  ['withdraw an invitation that is gone', 'owner', write('invitations/ana_ivo@x.mx', null)],

  // users and their notices
  ['read a user', 'owner guest unconfirmed stranger', get('users/ana')],
  ['find a user by address', 'owner guest unconfirmed stranger', list('users', { email: 'ana@x.mx' })],
  ['list all users', '', list('users')],
  ['register an address', 'owner', write('users/ana', { email: 'ana@x.mx' })],
  ['register the address of somebody else', '', write('users/ana', { email: 'beto@x.mx' })],
  ['read push tokens', 'owner', list('users/ana/tokens')],
  ['read notices', 'owner', list('users/ana/notifications')],
  ['notify the owner', 'owner guest', write('users/ana/notifications/n1', notice)],
  ['notify a collaborator', 'owner guest', write('users/beto/notifications/n1', notice)],
  ['notify a stranger', 'stranger', write('users/dora/notifications/n1', notice)],

  // published with each version
  ['read the newest version', EVERYBODY, get('config/app_version')],
  ['publish a version', '', write('appConfig/androidUpdate', { latestVersion: '9' })],

  // files
  [
    'upload a logo',
    'owner',
    (user) => allowsFile(user, 'empresas/ana/l.jpg', { size: 1e6, contentType: 'image/jpeg' }),
  ],
  [
    'upload a portrait',
    'owner',
    (user) => allowsFile(user, 'profile_images/ana_1.jpg', { size: 1, contentType: 'image/png' }),
  ],
  [
    'upload a huge picture',
    '',
    (user) => allowsFile(user, 'images/ana/i.jpg', { size: 1.1e7, contentType: 'image/jpeg' }),
  ],
  [
    'upload a program',
    '',
    (user) => allowsFile(user, 'images/ana/i.html', { size: 1, contentType: 'text/html' }),
  ],
  ['delete a picture', 'owner', (user) => allowsFile(user, 'stores/ana/s.jpg')],
])('who may %s: %s', (_, expected, action) => {
  const allowed = Object.keys(USERS).filter((name) => action(USERS[name]!))
  expect(allowed.join(' ')).toBe(expected)
})
