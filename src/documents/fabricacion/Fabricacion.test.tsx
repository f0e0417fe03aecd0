import { act, fireEvent, screen } from '@testing-library/react-native'
import { eq } from 'drizzle-orm'
import { db, write } from '../../database'
import { DocumentType, movimientos, type Producto, perfiles, productos } from '../../database/tables'
import { saveMovimiento, saveProducto } from '../../database/testing/testShop'
import { linesOf, stockIn } from '../../ledger/documents/testDocuments'
import { useActiveStore } from '../../session/business/useActiveStore'
import { openCounter } from '../../session/testCounter'
import { openPage, press } from '../../ui/testPages'
import { FabricacionScreen } from './FabricacionScreen'
import { emptyFabricacion } from './fabricacion'
import { createFabricacion } from './fabricacionService'

function openFabricacion() {
  openPage({ Fabricacion: FabricacionScreen }, 'Fabricacion')
}
const scan = async (id: string) => {
  const found = (await db.select().from(productos).where(eq(productos.id, id)).get()) as Producto
  act(() => {
    useActiveStore.getState().setProductForModal(found)
  })
}
const forbid = (values: Partial<typeof perfiles.$inferInsert>) =>
  write('test', (tx) => tx.update(perfiles).set(values))

beforeEach(async () => {
  await openCounter()
  await write('test', (tx) => tx.update(productos).set({ precioCompraPromedio: 40 }))
  await saveMovimiento({ tipoMovimiento: DocumentType.comprobacion }, { productoId: 'cafe', cantidad: 2 })
})

it('uses up what goes in, short or not, and puts in stock what comes out', async () => {
  await saveProducto('regalo', { isKit: true })
  openFabricacion()
  await screen.findByText('No se han agregado insumos.')
  await scan('regalo')
  await screen.findByText(/es un kit/)
  press('OK')
  await scan('cafe')
  await screen.findByText('Stock: 2 uds')
  fireEvent.changeText(screen.getByDisplayValue('1'), '3')
  await screen.findByText('Stock: 2 uds (Insuficiente)')
  await screen.findByText('3 uds ($120.00)')
  press('Agregar Resultado')
  press('Cerrar')
  await scan('taza')
  await screen.findByText('1 ud ($30.00)')
  // Each scan is one piece more.
  await new Promise((done) => setTimeout(done, 350))
  await scan('taza')
  await screen.findByText('2 uds ($60.00)')
  fireEvent.changeText(screen.getByDisplayValue('2'), '1')
  await screen.findByText('1 ud ($30.00)')
  await act(() => forbid({ preciosCompraVer: false }))
  await screen.findByText('3 uds')

  press('Continuar a Confirmación')
  press('Registrar Fabricación')
  await screen.findByText(/No hay suficiente stock para: cafe\./)
  press('Proceder')
  await screen.findByText('¡Fabricación Exitosa!')
  expect([await stockIn('cafe'), await stockIn('taza')]).toEqual([-1, 1])
  const saved = await db.select().from(movimientos).where(eq(movimientos.tipoMovimiento, 'Fabricación')).get()
  expect(saved).toMatchObject({
    costoTotal: 30,
    unidadesTotales: 1,
    numeroDocumento: 500,
    metodoPago: 'contado',
    estadoCompra: 'Completado',
    userId: 'ana',
  })
  expect(await linesOf(saved!.id)).toMatchObject([
    { productoId: 'cafe', cantidad: -3, precioUnitario: 40 },
    { productoId: 'taza', cantidad: 1, precioUnitario: 30 },
  ])
})

it('asks for the right to make, on the page and in the service', async () => {
  await forbid({ fabricacionesCrear: false })
  openFabricacion()
  await screen.findByText(/No tienes permisos suficientes/)
  await expect(createFabricacion('centro', emptyFabricacion)).rejects.toThrow('permiso')
})
