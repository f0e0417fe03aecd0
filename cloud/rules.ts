import type { Documents } from './documents'
import { type Fields, sameValue, type Value } from './values'

/** Who asks, as the id token says; `admin` may do everything. */
export type User = { uid: string; email?: string; isConfirmed: boolean } | 'admin' | null

export type Request = {
  user: User
  method: 'get' | 'list' | 'create' | 'update' | 'delete'
  /** In a list the last id is unknown. */
  path: (string | undefined)[]
  /** The document as it stands; for a list the fields that its query fixes. */
  resource?: Fields
  /** The document as it would become. */
  next?: Fields
  /** The server's time of this write. */
  time?: string
}

const BUSINESS_RECORDS = [
  ...['abonos', 'caja_ajustes', 'caja_sesion', 'categorias', 'categorias_marcas'],
  ...['categorias_tipos_articulo', 'clientes', 'configuracion_global', 'cortes_historicos'],
  ...['empresas', 'gastos', 'historial_metas', 'kit_items', 'marcas', 'metas_ventas'],
  ...['movimiento_descuentos', 'movimiento_historial', 'movimiento_productos', 'movimientos'],
  ...['ordenes_servicio', 'perfiles', 'product_attributes', 'producto_ubicaciones', 'productos'],
  ...['promociones_config', 'proveedores', 'servicios', 'tiendas', 'tipos_articulo'],
  ...['ubicaciones', 'user_tiendas', 'usuarios'],
]

/**
 * The access rules of firestore.rules, condition by condition in the same order. Whoever
 * changes one changes the other. Anything missing makes a condition false, as it does there.
 */
export function allows({ user, method, path, resource, next, time }: Request, documents: Documents): boolean {
  if (user === 'admin') return true

  const isOwner = (owner?: string) => user !== null && user.uid === owner

  const signInEmail = () => user?.email?.toLowerCase() ?? null

  const isInvited = (owner?: string, email?: string | null) =>
    Boolean(email) && documents.get(`invitations/${owner}_${email}`) !== undefined

  const isMember = (owner?: string) =>
    isOwner(owner) || (user?.isConfirmed === true && isInvited(owner, signInEmail()))

  const canWrite = (owner?: string) =>
    isOwner(owner) || (isMember(owner) && !['perfiles', 'user_tiendas', 'usuarios'].includes(match))

  const isFree = (owner?: string) => !/^[^-]{28}-/.test(id ?? '') || id?.split('-')[0] === owner

  const changes = () => changedKeys(resource, next)

  const keepsHistory = () =>
    !['movimiento_historial', 'cortes_historicos'].includes(match) ||
    isWithin(changes(), ['created_at', 'last_modified_at']) ||
    (match === 'cortes_historicos' &&
      !textOf(resource, 'tienda_id') &&
      isWithin(changes(), ['tienda_id', 'created_at', 'last_modified_at']))

  const keepsMark = () =>
    !changes().includes('expire_at') ||
    !next?.expire_at ||
    Date.parse(next.expire_at.timestampValue ?? '') > Date.parse(time ?? '') + 28 * DAY

  const isNow = (value?: Value) => value?.timestampValue !== undefined && value.timestampValue === time

  const isRead = method === 'get' || method === 'list'
  const isPut = method === 'create' || method === 'update'
  const [collection = '', id, inner] = path
  const match = inner === undefined ? collection : `${collection}/{id}/${inner}`
  if (path.length > 4) return false

  if (BUSINESS_RECORDS.includes(match)) {
    const owner = textOf(resource, 'user_id')
    const nextOwner = textOf(next, 'user_id')
    if (isRead) return isMember(owner)
    if (method === 'create') return canWrite(nextOwner) && isFree(nextOwner)
    if (method === 'delete') return isOwner(owner)
    if (canWrite(owner) && nextOwner === owner) return isOwner(owner) || (keepsHistory() && keepsMark())
    return (
      match === 'usuarios' &&
      isMember(owner) &&
      isWithin(changes(), ['nombre', 'telefono', 'photo_url', 'created_at', 'last_modified_at'])
    )
  }

  switch (match) {
    case 'sync_metadata':
    case 'sync_metadata/{id}/devices':
      return isMember(id)

    case 'invitations': {
      if (isRead) {
        return isMember(textOf(resource, 'owner_id')) || textOf(resource, 'guest_email') === signInEmail()
      }
      if (method === 'delete') return isOwner(id?.split('_')[0])
      const email = textOf(next, 'guest_email')
      const owner = textOf(next, 'owner_id')
      return (
        isOwner(owner) &&
        email?.toLowerCase() === email &&
        id === `${owner}_${email ?? ''}` &&
        isWithin(Object.keys(next!), ['owner_id', 'guest_email', 'created_at']) &&
        (!next!.created_at || isNow(next!.created_at))
      )
    }

    case 'users':
      if (method === 'get') return user !== null
      if (method === 'list') return user !== null && textOf(resource, 'email') !== undefined
      if (isPut) {
        const isConfirmed = (email?: string) => user?.isConfirmed === true && email === signInEmail()
        return (
          isOwner(id) &&
          textOf(next, 'email') === signInEmail() &&
          (!next?.confirmedEmail || isConfirmed(textOf(next, 'confirmedEmail')))
        )
      }
      return isOwner(id)

    case 'users/{id}/tokens':
      return isOwner(id) && (!isPut || user?.isConfirmed === true)

    case 'users/{id}/businesses':
      return isOwner(id)

    case 'users/{id}/notifications': {
      const business = textOf(next, 'businessId')
      const isRecipient = () =>
        id === business ||
        (documents.get(`users/${id}/businesses/${business}`) !== undefined &&
          isInvited(business, textOf(documents.get(`users/${id}`)?.fields, 'confirmedEmail')))
      return (
        isOwner(id) ||
        (method === 'create' &&
          isMember(business) &&
          isRecipient() &&
          isNow(next?.createdAt) &&
          isNotice(next!))
      )
    }

    case 'config':
    case 'appConfig':
      return isRead

    default:
      return false
  }
}

const DAY = 86_400_000

const textOf = (fields: Fields | undefined, name: string) => fields?.[name]?.stringValue

const isWithin = (names: string[], allowed: string[]) => names.every((name) => allowed.includes(name))

const changedKeys = (before: Fields = {}, after: Fields = {}) =>
  Object.keys({ ...before, ...after }).filter((name) => {
    const old = before[name]
    const fresh = after[name]
    return !(old && fresh && sameValue(old, fresh))
  })

function isNotice(notice: Fields): boolean {
  const { titulo, mensaje, tipo, data, fecha, leida } = notice
  const link = data ? data.mapValue?.fields : {}
  return (
    isWithin(Object.keys(notice), [
      ...['titulo', 'mensaje', 'tipo', 'data', 'screen', 'corteId'],
      ...['businessId', 'createdAt', 'fecha', 'leida'],
    ]) &&
    titulo !== undefined &&
    isText(titulo, 200) &&
    isText(mensaje, 2000) &&
    isText(tipo, 20) &&
    isLink(notice) &&
    link !== undefined &&
    isLink(link) &&
    isWithin(Object.keys(link), ['screen', 'corteId', 'metaId', 'ordenId']) &&
    (!fecha || 'integerValue' in fecha || 'doubleValue' in fecha) &&
    (!leida || 'booleanValue' in leida)
  )
}

const isLink = ({ screen, corteId, metaId, ordenId }: Fields) =>
  [screen, corteId, metaId, ordenId].every((value) => isText(value, 100))

const isText = (value: Value | undefined, longest: number) =>
  !value || 'nullValue' in value || (value.stringValue?.length ?? Number.POSITIVE_INFINITY) <= longest

export type Upload = { size: number; contentType: string }

/** The same for storage.rules: with an upload it decides on writing, without one on reading and deleting. */
export function allowsFile(user: User, name: string, upload?: Upload): boolean {
  if (user === 'admin') return true

  const isOwn = (uid?: string) => user !== null && user.uid === uid

  const isPicture = () =>
    !upload || (upload.size < 10 * 1024 * 1024 && upload.contentType.startsWith('image/'))

  const [folder = '', second, third, ...others] = name.split('/')
  if (others.length > 0) return false

  if (third !== undefined) {
    return ['empresas', 'stores', 'images'].includes(folder) && isOwn(second) && isPicture()
  }
  return folder === 'profile_images' && isOwn(second?.split('_')[0]) && isPicture()
}
