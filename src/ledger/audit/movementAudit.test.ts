import { database, db, receive, write } from '../../database'
import { openNodeDriver } from '../../database/file/nodeDriver'
import { movimientoHistorial, movimientos, usuarios } from '../../database/tables'
import type { Account } from '../../session/business/useAuthStore'
import {
  computeMovementProductChanges,
  getCurrentUserInfo,
  recordMovementAudit,
  TallerAuditAction,
} from './movementAudit'

const ana = { id: 'ana', nombre: 'Ana' }
const beto = { id: 'beto', nombre: 'Beto' }
const account = (email: string | null, displayName: string | null = null) =>
  ({ uid: 'u1', email, displayName }) as Account

beforeAll(() => database.open(openNodeDriver()))
beforeEach(() => database.reset())

it('names a collaborator as the owner does, and everybody else by his account', async () => {
  await write('users', (tx) =>
    tx.insert(usuarios).values([
      { id: 'ana', nombre: 'Ana Ruiz', correoElectronico: 'ana@correo.mx', telefono: '', userId: 'o1' },
      { id: 'sin', nombre: '', correoElectronico: 'sin@correo.mx', telefono: '', userId: 'o1' },
    ]),
  )
  expect(await getCurrentUserInfo(db, account('Ana@Correo.mx', 'anita'))).toEqual({
    id: 'ana',
    nombre: 'Ana Ruiz',
  })
  expect(await getCurrentUserInfo(db, account('sin@correo.mx', 'Lupita'))).toEqual({
    id: 'u1',
    nombre: 'sin@correo.mx',
  })
  expect(await getCurrentUserInfo(db, account('lupita@tienda.mx'))).toEqual({
    id: 'u1',
    nombre: 'lupita@tienda.mx',
  })
  expect(await getCurrentUserInfo(db, null)).toEqual({ id: 'desconocido', nombre: 'Usuario' })
})

it('tells what an edit does to the lines', async () => {
  await receive({
    productos: [{ id: 'cafe', nombre: 'Café' }],
    servicios: [{ id: 'limpieza', nombre: 'Limpieza' }],
  })
  const line = (
    id: string,
    productoId: string | null,
    cantidad: number,
    nombreManual: string | null = null,
  ) => ({
    id,
    productoId,
    nombreManual,
    cantidad,
    precioUnitario: 10,
  })
  const lines = [
    line('same', 'cafe', 1),
    line('price', 'cafe', 2),
    line('weight', null, 0.3, 'Azúcar a granel'),
    line('service', 'limpieza', 1),
    line('lost', 'gone', 3),
  ]
  const changes = await computeMovementProductChanges(db, lines, [
    { existingMpId: 'same', quantity: 1, price: 10 },
    { existingMpId: 'price', quantity: 2, price: 12, product: { nombre: 'Café molido' } },
    { existingMpId: 'weight', quantity: 0.1 },
    { quantity: 4, price: 5 },
  ])
  expect(
    changes.map(({ nombre, tipo, diferenciaCantidad, precioNuevo }) => [
      nombre,
      tipo,
      diferenciaCantidad,
      precioNuevo,
    ]),
  ).toEqual([
    ['Café molido', 'modificado', 0, 12],
    ['Azúcar a granel', 'modificado', -0.2, 10],
    ['Limpieza', 'eliminado', -1, 0],
    ['Producto', 'eliminado', -3, 0],
    ['Producto nuevo', 'agregado', 4, 5],
  ])
})

it('keeps who made a document, and who changed it last', async () => {
  await receive({ movimientos: [{ id: 'm1', tipo_movimiento: 'Venta', orden_servicio_id: 'o7' }] })
  const [movimiento] = await db.select().from(movimientos)
  const record = (usuario: typeof ana, tipoAccion: 'Creación' | 'Edición') =>
    write('audit', (tx) =>
      recordMovementAudit(tx, {
        movimiento,
        usuario,
        tipoAccion,
        detallesObj: { resumen: 'Venta', totalNuevo: undefined },
        ownerUserId: 'o1',
      }),
    )
  const signatures = async () => (await db.select().from(movimientos))[0]

  await record(ana, TallerAuditAction.CREACION)
  expect(await signatures()).toMatchObject({ creadoPorNombre: 'Ana', creadoPorId: 'ana', editadoPorId: null })
  await record(beto, 'Creación')
  await record(beto, 'Edición')
  expect(await signatures()).toMatchObject({
    creadoPorId: 'ana',
    editadoPorNombre: 'Beto',
    editadoPorId: 'beto',
  })

  const entries = await db.select().from(movimientoHistorial)
  expect(entries).toHaveLength(3)
  expect(entries[0]).toMatchObject({
    movimientoId: 'm1',
    ordenServicioId: 'o7',
    usuarioNombre: 'Ana',
    tipoAccion: 'Creación',
    detalles: '{"resumen":"Venta"}',
    userId: 'o1',
  })
})
