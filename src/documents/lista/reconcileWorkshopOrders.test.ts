import { db } from '../../database'
import { abonos, movimientos, ordenesServicio } from '../../database/tables'
import { saveOrden } from '../../database/testing/testShop'
import { openCounter } from '../../session/testCounter'
import { reconcileWorkshopOrders } from './reconcileWorkshopOrders'

beforeEach(openCounter)

it('gives old repairs the sale that they lack, once', async () => {
  const price = { costoReparacion: 800, fechaIngreso: 1000 }
  await saveOrden('pagada', { ...price, estado: 'entregado', abono: 800, saldoPendiente: 0 })
  await saveOrden('debe', { ...price, estado: 'entregado', abono: 300, saldoPendiente: 500 })
  await saveOrden('anticipo', { ...price, estado: 'pendiente', abono: 200, saldoPendiente: 600 })
  await saveOrden('cancelada', { ...price, estado: 'cancelado', abono: 100, saldoPendiente: 0 })
  await saveOrden('recibida', { ...price, estado: 'pendiente', abono: 0, saldoPendiente: 800 })
  await saveOrden('vendida', { ...price, estado: 'entregado', abono: 800, movimientoId: 'borrada' })

  await Promise.all([reconcileWorkshopOrders('centro'), reconcileWorkshopOrders('centro')])
  const sales = await db.select().from(movimientos)
  const paid = await db.select().from(abonos)
  const found = sales.map(({ id, ordenServicioId, metodoPago, estadoCompra }) => [
    ordenServicioId,
    metodoPago,
    estadoCompra,
    paid.filter((abono) => abono.movimientoId === id).map(({ monto }) => monto),
  ])
  expect(found.sort()).toEqual([
    ['anticipo', 'apartado', 'completada', [200]],
    ['cancelada', 'apartado', 'cancelada', [100]],
    ['debe', 'apartado', 'completada', [300]],
    ['pagada', 'contado', 'completada', []],
  ])
  expect((await db.select().from(ordenesServicio)).filter(({ movimientoId }) => movimientoId)).toHaveLength(5)
})
