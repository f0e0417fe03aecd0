import { eq } from 'drizzle-orm'
import { db } from '../../database'
import { DocumentType, movimientoDescuentos, movimientos, ReturnLineKind } from '../../database/tables'
import { saveKitItem, saveProducto } from '../../database/testing/testShop'
import { create, linesOf, openAnasShop, readTrail, stockIn } from './testDocuments'

const { venta, compra, transferencia, comprobacion, fabricacion, devolucion } = DocumentType

const summaries = async () => (await readTrail()).map(({ resumen }) => resumen)

beforeEach(openAnasShop)

it('saves a sale with its discounts, as the owner does', async () => {
  const sale = await create({
    tipoMovimiento: venta,
    metodoPago: 'efectivo',
    lines: [
      { productoId: 'cafe', cantidad: 2, precioUnitario: 75 },
      { productoId: null, nombreManual: 'Molienda', cantidad: 1, precioUnitario: 4.999 },
    ],
    discounts: [
      { titulo: 'Cliente frecuente', tipo: 'percent', valor: 10 },
      { titulo: 'Redondeo', tipo: 'amount', valor: 0.5 },
    ],
  })
  expect(sale).toMatchObject({
    userId: 'ana',
    numeroDocumento: 500,
    creadoPorId: 'beto',
    costoTotal: 139,
    unidadesTotales: 3,
  })
  expect(await db.select().from(movimientos)).toEqual([sale])
  expect((await linesOf(sale.id)).map((line) => [line.productoId, line.precioUnitario])).toEqual([
    ['cafe', 75],
    [null, 5],
  ])
  expect((await db.select().from(movimientoDescuentos)).map((row) => row.montoDescuento)).toEqual([15.5, 0.5])
  expect(await summaries()).toEqual(['Venta registrada: Total $139.00 (3 items)'])
  expect(await stockIn('cafe')).toBe(-2)
})

it('saves a purchase, a stock check and a batch', async () => {
  const compras = await create({
    tipoMovimiento: compra,
    proveedorId: 'tostador',
    metodoPago: 'caja',
    estadoCompra: 'Completado',
    lines: [{ productoId: 'cafe', cantidad: 10, precioUnitario: 36 }],
  })
  expect(compras).toMatchObject({ costoTotal: 360, numeroDocumento: 500 })
  const check = await create({
    tipoMovimiento: comprobacion,
    // 10 were expected.
    costoTotal: -3 * 36.3333,
    unidadesTotales: -3,
    lines: [{ productoId: 'cafe', cantidad: 7, precioUnitario: 36.3333 }],
  })
  expect(check).toMatchObject({ metodoPago: 'contado', costoTotal: -109 })
  expect((await linesOf(check.id))[0]).toMatchObject({ precioUnitario: 36.3333 })
  const batch = await create({
    tipoMovimiento: fabricacion,
    fecha: check.fecha + 1,
    lines: [
      { productoId: 'cafe', cantidad: -2, precioUnitario: 36.3333 },
      { productoId: 'taza', cantidad: 8, precioUnitario: 30 },
    ],
  })
  expect(batch).toMatchObject({ estadoCompra: 'Completado', costoTotal: 240, unidadesTotales: 8 })
  expect([await stockIn('cafe'), await stockIn('taza')]).toEqual([5, 8])
  expect(await summaries()).toEqual([
    'Compra registrada (Completado): Total $360.00 (10 items)',
    'Comprobación de stock registrada: Dif. Neta -3 uds.',
  ])
})

it('saves a transfer as a document in each store', async () => {
  const salida = await create({
    tipoMovimiento: transferencia,
    clienteId: 'norte',
    lines: [{ productoId: 'cafe', cantidad: 5, precioUnitario: 75 }],
  })
  const entrada = await db.select().from(movimientos).where(eq(movimientos.id, salida.proveedorId!)).get()
  expect(entrada).toMatchObject({
    tiendaId: 'norte',
    clienteId: 'centro',
    proveedorId: salida.id,
    numeroDocumento: 500,
    costoTotal: 375,
    metodoPago: 'transferencia_entrada',
  })
  expect([await stockIn('cafe'), await stockIn('cafe', 'norte')]).toEqual([-5, 5])
  expect(await summaries()).toEqual(['Transferencia saliente registrada: 5 unidades'])
})

it("saves a repair's sale at the price of the repair", async () => {
  await create({ tipoMovimiento: compra, lines: [] })
  const sale = await create({
    tipoMovimiento: venta,
    ordenServicioId: 'orden',
    metodoPago: 'apartado',
    estadoCompra: 'completada',
    costoTotal: 800,
    unidadesTotales: 1,
    lines: [{ productoId: 'filtro', cantidad: 1, precioUnitario: 140 }],
    audit: null,
  })
  expect(sale).toMatchObject({ costoTotal: 800, numeroDocumento: 501 })
  expect(await summaries()).toHaveLength(1)
})

it('moves the components of a kit that is sold, comes back or is handed out', async () => {
  await saveProducto('combo', { isKit: true })
  await saveProducto('roja', { parentId: 'taza' })
  await saveKitItem('combo', 'cafe', { cantidad: 2 })
  await saveKitItem('combo', 'taza', { varianteLibre: true })
  // Left over from an edit on two phones: the smaller id stands.
  await saveKitItem('combo', 'taza', { id: 'zz', varianteLibre: true, cantidad: 9 })
  const sale = await create({
    tipoMovimiento: venta,
    metodoPago: 'efectivo',
    lines: [
      { productoId: 'combo', cantidad: 2, precioUnitario: 200, selectedVariants: { taza: 'roja' } },
      { productoId: 'filtro', cantidad: 1, precioUnitario: 20 },
    ],
  })
  expect(sale).toMatchObject({ costoTotal: 420, unidadesTotales: 3 })
  const [kit] = await linesOf(sale.id)
  const parts = (await linesOf(sale.id)).filter(({ parentId }) => parentId === kit!.id)
  expect(new Set(parts.map(({ productoId }) => productoId))).toEqual(new Set(['cafe', 'roja']))
  expect([await stockIn('cafe'), await stockIn('roja')]).toEqual([-4, -2])

  // One of the four coffees came back by itself, and three are left when both kits do.
  const giveBack = (parentId: string, productoId: string, cantidad: number) =>
    create({
      tipoMovimiento: devolucion,
      metodoPago: 'efectivo',
      costoTotal: 0,
      lines: [
        { productoId, cantidad, precioUnitario: 0, parentId, nombreManual: ReturnLineKind.vendible },
        { productoId: 'filtro', cantidad: 1, precioUnitario: 20, nombreManual: ReturnLineKind.cambio },
      ],
      audit: { resumen: 'Devolución' },
    })
  await giveBack(parts.find(({ productoId }) => productoId === 'cafe')!.id, 'cafe', 1)
  await giveBack(kit!.id, 'combo', 2)
  expect([await stockIn('cafe'), await stockIn('roja'), await stockIn('filtro')]).toEqual([0, 0, -3])
})
