import { eq } from 'drizzle-orm'
import { db, write } from '../../database'
import {
  DocumentType,
  movimientoDescuentos,
  movimientoHistorial,
  movimientoProductos,
  movimientos,
} from '../../database/tables'
import { saveKitItem, saveMovimiento, saveProducto } from '../../database/testing/testShop'
import { deriveId } from '../../lib/ids'
import { deleteDocument } from './deleteDocument'
import { type LoadedDocument, readDocument } from './readDocument'
import { create, linesOf, openAnasShop, readTrail, stockIn } from './testDocuments'
import { type DocumentEdit, updateDocument } from './updateDocument'

const { venta, transferencia } = DocumentType

const load = async (id: string) => (await readDocument(db, id))!
const update = (id: string, edit: DocumentEdit) => write('test', (tx) => updateDocument(tx, id, edit))
/** What a form does that has loaded the document. */
const edit = (loaded: LoadedDocument, changes: DocumentEdit) =>
  update(loaded.movimiento.id, { loaded, ...changes })

const sell = (...lines: [productoId: string, cantidad: number, precioUnitario: number][]) =>
  create({
    tipoMovimiento: venta,
    metodoPago: 'efectivo',
    lines: lines.map(([productoId, cantidad, precioUnitario]) => ({ productoId, cantidad, precioUnitario })),
    discounts: [{ titulo: 'Cliente frecuente', tipo: 'percent', valor: 10 }],
  })

beforeEach(openAnasShop)

it('changes lines in place, and keeps the date and what other phones have added', async () => {
  const { id, fecha } = await sell(['cafe', 2, 75], ['taza', 1, 30])
  const loaded = await load(id)
  const [cafe, taza] = loaded.lines
  // Meanwhile elsewhere: another price for the coffee, and a filter.
  await update(id, {
    lines: [
      { ...cafe!, precioUnitario: 70 },
      { productoId: 'filtro', cantidad: 1, precioUnitario: 20 },
    ],
  })
  const saved = await edit(loaded, {
    metodoPago: 'efectivo',
    comentarios: 'Para llevar',
    lines: [{ ...cafe!, cantidad: 3 }],
  })
  expect(saved).toMatchObject({ fecha, comentarios: 'Para llevar', costoTotal: 207, unidadesTotales: 4 })
  expect(await db.select().from(movimientos)).toEqual([saved])
  expect((await linesOf(id)).map((line) => [line.id, line.cantidad, line.precioUnitario])).toEqual([
    [cafe!.id, 3, 70],
    [expect.any(String), 1, 20],
  ])
  expect(await stockIn(taza!.productoId!)).toBe(0)
  expect(await db.select().from(movimientoDescuentos)).toMatchObject([{ montoDescuento: 23 }])
  expect((await readTrail()).at(-1)).toMatchObject({
    resumen: 'Venta modificada: Total $207.00 (4 items)',
    diferenciaTotal: 36,
    productosModificados: [
      { nombre: 'cafe', tipo: 'modificado', diferenciaCantidad: 1 },
      { nombre: 'taza', tipo: 'eliminado' },
    ],
  })
})

it('leaves no trace of an edit that changes nothing', async () => {
  const sale = await sell(['cafe', 2, 75])
  const loaded = await load(sale.id)
  const discounts = loaded.discounts.map((row) => ({ ...row, existingDiscountId: row.id }))
  expect(await edit(loaded, { ...loaded.movimiento, lines: loaded.lines, discounts })).toEqual(sale)
  expect(await readTrail()).toHaveLength(1)

  await edit(loaded, { discounts: [{ titulo: 'Redondeo', tipo: 'amount', valor: 1 }] })
  expect((await load(sale.id)).discounts).toMatchObject([{ titulo: 'Redondeo' }])
  expect((await load(sale.id)).movimiento.costoTotal).toBe(149)
})

it('saves what was typed into a line that another phone took out, and not the line itself', async () => {
  const { id } = await sell(['cafe', 2, 75], ['taza', 1, 30])
  const loaded = await load(id)
  await write('elsewhere', (tx) =>
    tx.delete(movimientoProductos).where(eq(movimientoProductos.movimientoId, id)),
  )
  const [cafe, taza] = loaded.lines
  await edit(loaded, { lines: [{ ...cafe!, cantidad: 5 }, taza!] })
  expect((await linesOf(id)).map((line) => [line.productoId, line.cantidad])).toEqual([['cafe', 5]])
})

it('keeps the components that a kit was sold with', async () => {
  await saveProducto('combo', { isKit: true })
  for (const id of ['roja', 'azul']) await saveProducto(id, { parentId: 'taza' })
  await saveKitItem('combo', 'cafe', { cantidad: 2 })
  // It got its variants later: the seller is asked all the same.
  await saveKitItem('combo', 'taza')
  const { id } = await create({
    tipoMovimiento: venta,
    lines: [{ productoId: 'combo', cantidad: 1, precioUnitario: 200, selectedVariants: { taza: 'roja' } }],
  })
  await saveKitItem('combo', 'filtro')
  const loaded = await load(id)
  expect(loaded.lines).toMatchObject([{ productoId: 'combo', selectedVariants: { taza: 'roja' } }])
  const [kit] = loaded.lines
  const parts = async () =>
    Object.fromEntries((await linesOf(id)).map((line) => [line.id, [line.productoId, line.cantidad]]))

  await edit(loaded, { lines: [{ ...kit!, cantidad: 3, selectedVariants: { taza: 'azul' } }] })
  expect(await parts()).toEqual({
    [kit!.id]: ['combo', 3],
    [deriveId(kit!.id, 'cafe')]: ['cafe', 6],
    [deriveId(kit!.id, 'taza')]: ['azul', 3],
  })
  // The other phone had opened the sale before.
  await edit(loaded, { lines: [{ ...kit!, cantidad: 2 }] })
  expect(await stockIn('cafe')).toBe(-4)
  await edit(loaded, { lines: [{ productoId: 'taza', cantidad: 1, precioUnitario: 5 }] })
  expect(await stockIn('cafe')).toBe(0)
})

it("leaves the price of a repair alone when its parts change, and an old document's total", async () => {
  const repair = await saveMovimiento({ ordenServicioId: 'orden', costoTotal: 800 })
  const old = await saveMovimiento({ costoTotal: 90 }, { productoId: 'cafe', cantidad: 1 })
  await update(repair, { lines: [{ productoId: 'filtro', cantidad: 1, precioUnitario: 140 }] })
  await update(old, { comentarios: 'Pagado' })
  expect([(await load(repair)).movimiento.costoTotal, (await load(old)).movimiento.costoTotal]).toEqual([
    800, 90,
  ])
  await update(repair, { costoTotal: 900, audit: { resumen: 'Nuevo precio' } })
  expect((await readTrail()).at(-1)).toMatchObject({ resumen: 'Nuevo precio', diferenciaTotal: 100 })
})

it('edits and deletes a transfer in both stores', async () => {
  const { id, proveedorId } = await create({
    tipoMovimiento: transferencia,
    clienteId: 'norte',
    lines: [
      { productoId: 'cafe', cantidad: 5, precioUnitario: 75 },
      { productoId: 'cafe', cantidad: 1, precioUnitario: 60 },
      { productoId: 'taza', cantidad: 2, precioUnitario: 30 },
    ],
  })
  // Older versions didn't derive the ids of the incoming lines.
  const [first] = await linesOf(proveedorId!)
  await write('older', async (tx) => {
    await tx.delete(movimientoProductos).where(eq(movimientoProductos.id, first!.id))
    await tx.insert(movimientoProductos).values({ ...first!, id: 'old' })
  })
  const loaded = await load(id)
  const [cafe, cheap] = loaded.lines
  await edit(loaded, {
    clienteId: 'sur',
    lines: [{ ...cafe!, cantidad: 4 }, cheap!, { productoId: 'filtro', cantidad: 1, precioUnitario: 20 }],
  })
  const goods = async (movimientoId: string) =>
    (await linesOf(movimientoId)).map((line) => [line.productoId, line.cantidad]).sort()
  expect(await goods(proveedorId!)).toEqual([
    ['cafe', 1],
    ['cafe', 4],
    ['filtro', 1],
  ])
  expect((await load(proveedorId!)).movimiento).toMatchObject({ tiendaId: 'sur', costoTotal: 380 })
  await expect(update(proveedorId!, { comentarios: '' })).rejects.toThrow('where it began')

  await write('test', (tx) => deleteDocument(tx, id))
  expect(await readDocument(db, proveedorId!)).toBeUndefined()
  expect(await stockIn('cafe')).toBe(0)
  await expect(update(id, { comentarios: '' })).rejects.toThrow('se eliminó en otro dispositivo')
})

it('says who moved its money to another means, day or customer, and who deleted it', async () => {
  const noon = new Date(2026, 5, 1, 12).getTime()
  const { id } = await create({ tipoMovimiento: venta, metodoPago: 'efectivo', fecha: noon, lines: [] })
  await update(id, { metodoPago: 'tarjeta', fecha: noon - 86_400_000 })
  await write('test', (tx) => deleteDocument(tx, id))
  const [, edited, deleted] = await db.select().from(movimientoHistorial)
  expect(JSON.parse(edited!.detalles).cambios).toEqual([
    { campo: 'metodoPago', etiqueta: 'Método de pago', valorAnterior: 'Efectivo', valorNuevo: 'Tarjeta' },
    { campo: 'fecha', etiqueta: 'Fecha', valorAnterior: '01/06/2026 12:00', valorNuevo: '31/05/2026 12:00' },
  ])
  expect(deleted).toMatchObject({ tipoAccion: 'Eliminación', usuarioId: 'beto', movimientoId: id })
})
