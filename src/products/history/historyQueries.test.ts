import { saveMovimiento } from '../../database/testing/testShop'
import { permissionsOf } from '../../session/business/permissions'
import { openCounter } from '../../session/testCounter'
import { queryHistory, queryHistoryTotals } from './historyQueries'

it('shows of each product only the documents that the user may see', async () => {
  await openCounter()
  for (const tipoMovimiento of [
    'Venta',
    'taller',
    'Devolución',
    'Compra',
    'Comprobacion de stock',
  ] as never[]) {
    await saveMovimiento({ tipoMovimiento }, { productoId: 'taza', cantidad: 1 })
  }
  const seenWith = async (rights: object) => {
    const permissions = permissionsOf(rights as never)
    const rows = await queryHistory('taza', permissions, 'todos')
    expect(await queryHistoryTotals('taza', permissions)).toHaveLength(rows.length)
    return rows.map(({ tipoMovimiento }) => tipoMovimiento).sort()
  }
  expect(await seenWith({})).toHaveLength(5)
  expect(await seenWith({ ventasVer: false })).toEqual(['Compra', 'Comprobacion de stock'])
  expect(await seenWith({ comprasVer: false, devolucionesVer: false })).toEqual([
    'Comprobacion de stock',
    'Venta',
    'taller',
  ])
})
