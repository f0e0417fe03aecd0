import { db } from '../../database'
import { type DocumentType, isTallerMovement, movimientos } from '../../database/tables'
import { openShop, saveMovimiento } from '../../database/testing/testShop'
import { readShiftMoney } from '../shifts/moneyQueries'
import { whereTaller } from './income'
import { readPeriods } from './periodMoney'
import { readIncome } from './testIncome'
import { JULY, JUNE, smallShops } from './testShops'

afterEach(() => jest.restoreAllMocks())

it.each(smallShops)(
  '$name',
  async ({ open, cash, ventas, devoluciones = [0, 0], compras = 0, gastos = 0, transacciones }) => {
    await open()
    const [may, june] = await readPeriods(db, {
      tiendaId: 'centro',
      starts: [new Date(2026, 4, 1).getTime(), JUNE],
      end: JULY - 1,
    })
    expect(may).toMatchObject({ ventas: 0, costoVentas: 0 })
    expect(june).toMatchObject({
      ventas: ventas[0],
      costoVentas: ventas[1],
      devoluciones: devoluciones[0],
      costoDevoluciones: devoluciones[1],
      compras,
      gastos,
      transacciones: transacciones ?? expect.any(Number),
    })
    expect(await readIncome(db, { start: JUNE, end: JULY })).toBe(ventas[0] + devoluciones[0])
    const till = await readShiftMoney(db, { tiendaId: 'centro', start: JUNE, end: JULY })
    expect(till.efectivo).toBe(cash)
  },
)

it('knows the workshop by the same signs in queries and in code', async () => {
  await openShop('centro')
  for (const comentarios of [
    'Taller Orden #5',
    'Liquidación Taller #5',
    'del Taller #5',
    'Taller de costura, con prisa',
    '',
  ]) {
    await saveMovimiento({ comentarios })
  }
  await saveMovimiento({ ordenServicioId: 'bici', comentarios: null })
  await saveMovimiento({ tipoMovimiento: 'Taller' as DocumentType })
  const rows = await db
    .select({ venta: movimientos, isTaller: whereTaller().mapWith(Boolean) })
    .from(movimientos)
  expect(rows.filter(({ isTaller }) => isTaller)).toHaveLength(5)
  for (const { venta, isTaller } of rows) expect(isTallerMovement(venta)).toBe(isTaller)
})
