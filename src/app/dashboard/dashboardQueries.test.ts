import { write } from '../../database'
import { abonos, proveedores } from '../../database/tables'
import { openShop, saveMovimiento, saveOrden } from '../../database/testing/testShop'
import { toActivity } from '../../reports/actividad/activity'
import {
  queryActivityAbonos,
  queryActivityDocuments,
  queryActivityOrdenes,
} from '../../reports/actividad/activityQueries'
import { queryPendingPurchases } from './dashboardQueries'

beforeEach(() => openShop('centro', 'norte'))

it('lists purchases that are on their way or only quoted, with their suppliers', async () => {
  await write('test', (tx) => tx.insert(proveedores).values({ id: 'bajio', nombre: 'Bajío', userId: 'ana' }))
  const compra = (estadoCompra: string, fecha: number, values = {}) =>
    saveMovimiento(
      { tipoMovimiento: 'Compra', estadoCompra, fecha, ...values },
      { productoId: 'p', cantidad: 1 },
    )
  await compra('Pendiente', 1, { proveedorId: 'bajio' })
  await compra('Cotizacion', 2)
  await compra('Completado', 3)
  await compra('', 4)
  await compra('Pendiente', 5, { tiendaId: 'norte' })
  const pending = await queryPendingPurchases('centro')
  expect(pending.map(({ fecha, proveedorNombre }) => [fecha, proveedorNombre])).toEqual([
    [2, null],
    [1, 'Bajío'],
  ])
  // A quote has not happened, nor what is dated ahead.
  const happened = await queryActivityDocuments('centro', { since: 0, until: 4 })
  expect(happened.map(({ fecha }) => fecha)).toEqual([3, 1])
})

it('finds instalments through the store of their sale', async () => {
  const line = { productoId: 'p', cantidad: 1 }
  const here = await saveMovimiento({}, line)
  const there = await saveMovimiento({ tiendaId: 'norte' }, line)
  const deleted = await saveMovimiento({ isDeleted: true }, line)
  const abono = { fecha: 5, metodoPago: 'efectivo', userId: 'ana' }
  await write('test', (tx) =>
    tx.insert(abonos).values([
      { ...abono, movimientoId: here, monto: 50 },
      { ...abono, movimientoId: there, monto: 70 },
      { ...abono, movimientoId: deleted, monto: 90 },
    ]),
  )
  expect(await queryActivityAbonos('centro', { since: 0, until: 9000 })).toMatchObject([{ monto: 50 }])
})

it('lists a received repair until its sale stands for it', async () => {
  await saveOrden('recibida', { createdAt: 5 })
  await saveOrden('pagada', { createdAt: 6 })
  await saveMovimiento({ ordenServicioId: 'pagada' })
  const ordenes = await queryActivityOrdenes('centro', { since: 0, until: 9000 })
  expect(toActivity({ documents: [], ordenes }, 'recent')).toEqual([
    { id: 'recibida', time: 5, title: 'Recibo de Taller', icon: 'tools' },
  ])
})
