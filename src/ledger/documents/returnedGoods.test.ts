import { write } from '../../database'
import { DocumentType, ReturnLineKind } from '../../database/tables'
import { deleteDocument } from './deleteDocument'
import { create, linesOf, openAnasShop } from './testDocuments'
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
