import { write } from '../../database'
import { DocumentType, ReturnLineKind } from '../../database/tables'
import { saveKitItem, saveProducto } from '../../database/testing/testShop'
import { deleteDocument } from './deleteDocument'
import { create, linesOf, openAnasShop, stockIn } from './testDocuments'
import { updateDocument } from './updateDocument'

beforeEach(openAnasShop)

it('takes no goods back twice, and keeps what has come back in its sale', async () => {
  const line = { productoId: 'cafe', cantidad: 3, precioUnitario: 75 }
  const sale = await create({ tipoMovimiento: DocumentType.venta, lines: [line] })
  const [sold] = await linesOf(sale.id)
  const takeBack = (cantidad: number) =>
    create({
      tipoMovimiento: DocumentType.devolucion,
      costoTotal: -75 * cantidad,
      lines: [{ ...line, cantidad, parentId: sold!.id, nombreManual: ReturnLineKind.defectuoso }],
    })
  const sell = (cantidad: number) =>
    write('test', (tx) => updateDocument(tx, sale.id, { lines: [{ ...line, id: sold!.id, cantidad }] }))
  const remove = (id: string) => write('test', (tx) => deleteDocument(tx, id))

  const devolucion = await takeBack(2)
  await expect(takeBack(2)).rejects.toThrow('ya se devolvió')
  await expect(sell(1)).rejects.toThrow('ya se devolvió')
  await expect(remove(sale.id)).rejects.toThrow('Elimina primero la devolución')
  await sell(2)
  await remove(devolucion.id)
  await sell(1)
  await remove(sale.id)
})

it('adds whole kits to those that are left, though more of their parts came back by themselves', async () => {
  await saveProducto('desayuno', { isKit: true })
  await saveKitItem('desayuno', 'taza')
  const kit = { productoId: 'desayuno', cantidad: 3, precioUnitario: 90 }
  const sale = await create({ tipoMovimiento: DocumentType.venta, lines: [kit] })
  const [sold, taza] = await linesOf(sale.id)
  for (const back of [
    { ...taza!, cantidad: 3 },
    { ...sold!, cantidad: 1 },
  ]) {
    const line = { ...back, id: undefined, parentId: back.id, nombreManual: ReturnLineKind.vendible }
    await create({ tipoMovimiento: DocumentType.devolucion, lines: [line] })
  }
  const correct = (cantidad: number, precioUnitario: number) =>
    write('test', (tx) =>
      updateDocument(tx, sale.id, { lines: [{ ...kit, id: sold!.id, cantidad, precioUnitario }] }),
    )
  await correct(3, 80)
  expect(await stockIn('taza')).toBe(0)
  await correct(4, 80)
  expect(await stockIn('taza')).toBe(-1)
})
