import { eq } from 'drizzle-orm'
import { db, type Tx, write } from '../database'
import { calculateDynamicStock } from '../database/stock/stock'
import { cortesHistoricos, gastos, productos } from '../database/tables'
import { openShop, saveMovimiento, saveOrden, saveProducto } from '../database/testing/testShop'
import { sumMoney } from '../lib/money'
import { useDatabaseSelectionStore } from '../session/business/useDatabaseSelectionStore'
import { createDocument, type NewDocument } from './documents/createDocument'
import { readLines } from './documents/readDocument'
import type { IncomeScope } from './periods/income'
import { readPeriods } from './periods/periodMoney'
import { readIncome } from './periods/testIncome'
import { recordAbono } from './plans/abonos'
import { balanceOf, totalOwed } from './plans/paymentPlan'
import { queryPlan, queryPlans } from './plans/planQueries'
import { deliverRepair, receiveRepair } from './repairs/repairEvents'
import { readShiftMoney } from './shifts/moneyQueries'
import { readShift } from './shifts/shifts'
import { readClosedShift } from './shifts/testCuts'

let now = 0
/** On the first of June, or the day before. */
const at = (time: string, day = 1) => {
  const [hours, minutes] = time.split(':').map(Number)
  return new Date(2026, 5, day, hours, minutes).getTime()
}

const act = <T>(work: (tx: Tx) => Promise<T>) => write('test', work)
const save = (document: Omit<NewDocument, 'tiendaId'>) =>
  act((tx) => createDocument(tx, { tiendaId: 'mercado', ...document }))
const pay = (movimientoId: string, monto: number, tiendaId?: string) =>
  act((tx) => recordAbono(tx, movimientoId, { monto, metodoPago: 'Tarjeta', tiendaId }))
const camara = (cantidad: number, precioUnitario = 75) => ({ productoId: 'camara', cantidad, precioUnitario })
const casco = (cantidad: number) => ({ productoId: 'casco', cantidad, precioUnitario: 480 })

/** The first goods of a sale come back on the shelf, and perhaps others are handed out for them. */
async function takeBack(
  movimientoId: string,
  piece: ReturnType<typeof camara>,
  values: Partial<NewDocument> & { refund: number },
) {
  const { refund, lines = [], ...header } = values
  const parentId = (await readLines(db, movimientoId))[0]!.id
  await save({
    tipoMovimiento: 'Devolución',
    metodoPago: 'efectivo',
    costoTotal: -piece.precioUnitario,
    estadoCompra: JSON.stringify({ montoReembolsado: refund, descontarCaja: true }),
    ...header,
    lines: [
      { ...piece, parentId, nombreManual: 'devolucion_vendible' },
      ...lines.map((line) => ({ ...line, nombreManual: 'cambio_salida' })),
    ],
    audit: { resumen: 'Devolución' },
  })
}

const cut = (esperadoEfectivo: number, contadoEfectivo: number, montoRetirado: number) =>
  act((tx) =>
    tx.insert(cortesHistoricos).values({
      userId: 'ana',
      tiendaId: 'mercado',
      cajeroId: 'Ana',
      fechaCorte: now,
      esperadoEfectivo,
      contadoEfectivo,
      montoRetirado,
      discrepancia: contadoEfectivo - esperadoEfectivo,
      fondoRestante: contadoEfectivo - montoRetirado,
    }),
  )

beforeEach(async () => {
  jest.spyOn(Date, 'now').mockImplementation(() => now)
  useDatabaseSelectionStore.setState({ selectedOwnerId: 'ana' })
  await openShop('mercado', 'parque')
  for (const id of ['camara', 'casco', 'freno']) {
    await saveProducto(id, { precioCompraPromedio: { camara: 30, casco: 300, freno: 140 }[id] })
  }
  const count = { tipoMovimiento: 'Comprobacion de stock', fecha: at('8:00', 0) } as const
  await saveMovimiento({ ...count, tiendaId: 'mercado' }, camara(32), casco(8))
  await saveMovimiento({ ...count, tiendaId: 'parque' }, camara(10))

  now = at('17:00', 0)
  const money = { costoReparacion: 800, abono: 200, saldoPendiente: 600, metodoPagoAbono: 'Efectivo' }
  await saveOrden('bicicleta', { ...money, tiendaId: 'mercado', clienteId: 'olga', fechaIngreso: now })
  const parts = [{ productoId: 'freno', cantidad: 1, precioUnitario: 190 }]
  await act((tx) => receiveRepair(tx, 'bicicleta', parts))
  now = at('20:00', 0)
  await cut(700, 700, 200)
})
afterEach(() => jest.restoreAllMocks())

it('knows the money and the goods of a whole day', async () => {
  /** Does something at a time of the day. Gives what should be in the till then: cash, card, transfer. */
  const then = async (time: string, event: () => Promise<unknown>) => {
    now = at(time)
    await event()
    const { start, fondo } = await readShift(db, 'mercado', now)
    const money = await readShiftMoney(db, { tiendaId: 'mercado', start, end: now })
    return [sumMoney([fondo, money.efectivo]), money.tarjeta, money.transferencia]
  }
  let venta = ''
  let plan = ''

  const sellCamaras = async () => {
    const discounts = [{ titulo: 'Descuento General', tipo: 'amount', valor: 25 }] as const
    const sale = { tipoMovimiento: 'Venta', metodoPago: 'efectivo', lines: [camara(3)], discounts } as const
    venta = (await save(sale)).id
  }
  expect(await then('9:10', sellCamaras)).toEqual([700, 0, 0])
  const refund = { refund: 66.67 }
  expect(await then('9:30', () => takeBack(venta, camara(1, 66.67), refund))).toEqual([633.33, 0, 0])

  const sellOnCredit = async () => {
    const hugo = { clienteId: 'hugo', metodoPago: 'credito' }
    plan = (await save({ tipoMovimiento: 'Venta', ...hugo, lines: [casco(2)] })).id
    await pay(plan, 200)
  }
  expect(await then('10:00', sellOnCredit)).toEqual([633.33, 200, 0])
  const deliver = (ordenId: string, metodoPago: string) => act((tx) => deliverRepair(tx, ordenId, metodoPago))
  expect(await then('10:30', () => deliver('bicicleta', 'Efectivo'))).toEqual([1233.33, 200, 0])

  const compra = { tipoMovimiento: 'Compra', metodoPago: 'caja', estadoCompra: 'Completado' } as const
  expect(await then('11:00', () => save({ ...compra, lines: [camara(20, 36)] }))).toEqual([513.33, 200, 0])
  expect(await db.select().from(productos).where(eq(productos.id, 'camara'))).toMatchObject([
    { precioCompraPromedio: 32 },
  ])
  expect(await then('12:00', () => takeBack(plan, casco(1), { refund: 0 }))).toEqual([513.33, 200, 0])
  expect(totalOwed(await queryPlans({ clienteId: 'hugo' }))).toBe(280)
  expect(await then('13:00', () => pay(plan, 100, 'parque'))).toEqual([513.33, 200, 0])
  expect(await readShiftMoney(db, { tiendaId: 'parque', start: 0 })).toMatchObject({ tarjeta: 100 })

  const exchange = { refund: 0, costoTotal: 413.33, metodoPago: 'tarjeta', lines: [casco(1)] }
  expect(await then('14:00', () => takeBack(venta, camara(1, 66.67), exchange))).toEqual([513.33, 613.33, 0])
  const transfer = { tipoMovimiento: 'Transferencia', clienteId: 'parque', lines: [camara(5)] } as const
  expect(await then('15:00', () => save(transfer))).toEqual([513.33, 613.33, 0])

  await saveOrden('patin', { costoReparacion: 350, saldoPendiente: 350, tiendaId: 'mercado' })
  expect(await then('16:00', () => deliver('patin', 'Transferencia'))).toEqual([513.33, 613.33, 350])
  const luz = { nombre: 'Luz', importe: 150, fecha: at('17:00'), tiendaId: 'mercado', userId: 'ana' }
  expect(await then('17:00', () => act((tx) => tx.insert(gastos).values(luz)))).toEqual([363.33, 613.33, 350])
  expect(await then('20:00', () => cut(363.33, 360, 60))).toEqual([300, 0, 0])
  const late = { tipoMovimiento: 'Venta', metodoPago: 'efectivo', lines: [camara(1)] } as const
  expect(await then('20:15', () => save(late))).toEqual([375, 0, 0])

  const corte = (await db.select().from(cortesHistoricos)).find(
    ({ fechaCorte }) => fechaCorte === at('20:00'),
  )!
  const closed = await readClosedShift(db, corte.id)
  const { parts, ...money } = closed.money
  expect(money).toEqual({ efectivo: -136.67, tarjeta: 613.33, transferencia: 350 })
  expect(closed).toMatchObject({ fondoInicial: 500, efectivoCalculado: 363.33, cambio: 0 })
  expect(Object.entries(parts).map(([part, { efectivo }]) => [part, efectivo.amount])).toEqual([
    ['ventas', 200],
    ['abonos', 600],
    ['devoluciones', -66.67],
    ['compras', -720],
    ['gastos', -150],
    ['ingresos', 0],
    ['egresos', 0],
  ])

  expect(balanceOf((await queryPlan(plan))[0]!)).toMatchObject({ owed: 180, estado: 'Pendiente' })
  const [olga] = await queryPlans({ clienteId: 'olga' })
  expect(balanceOf(olga!).estado).toBe('Pagado')
  const stock = [
    ['camara', 'mercado'],
    ['camara', 'parque'],
    ['casco', 'mercado'],
  ] as const
  expect(await Promise.all(stock.map(([id, tienda]) => calculateDynamicStock(id, tienda)))).toEqual([
    45, 15, 6,
  ])

  const [yesterday, today] = await readPeriods(db, {
    tiendaId: 'mercado',
    starts: [at('0:00', 0), at('0:00')],
    end: at('23:59'),
  })
  expect(yesterday).toMatchObject({ ventas: 200, transacciones: 1, costoVentas: 35 })
  expect(today).toEqual({
    ventas: 1525,
    transacciones: 6,
    costoVentas: 420.5,
    devoluciones: 346.66,
    costoDevoluciones: 236,
    compras: 720,
    gastos: 150,
  })
  const income = (scope: Partial<IncomeScope>) =>
    readIncome(db, { start: at('0:00'), end: at('23:59'), ...scope })
  expect(await income({})).toBe(1871.66)
  expect(await income({ tiendaId: 'mercado' })).toBe(1871.66)
  expect(await income({ tiendaId: 'mercado', withoutTaller: true })).toBe(921.66)
  expect(await income({ tiendaId: 'parque' })).toBe(0)
})
