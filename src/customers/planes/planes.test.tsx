import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { eq } from 'drizzle-orm'
import { db, write } from '../../database'
import {
  abonos,
  clientes,
  type Movimiento,
  movimientoDescuentos,
  movimientos,
  tiendas,
} from '../../database/tables'
import { saveAbono, saveMovimiento, saveOrden } from '../../database/testing/testShop'
import { sendBusinessNotification } from '../../session/notifications/NotificationService'
import { openCounter, signIn } from '../../session/testCounter'
import { openPage, openRoute, press, type } from '../../ui/testPages'
import { AddAbonoModal } from './AddAbonoModal'
import { PlanesArchivadosScreen } from './PlanesArchivadosScreen'
import { PlanesDePagoDetalleScreen } from './PlanesDePagoDetalleScreen'
import { PlanesDePagoScreen } from './PlanesDePagoScreen'
import { removeAbono } from './planesService'

jest.mock('../../session/notifications/NotificationService')

const pages = {
  AddAbonoModal,
  PlanesDePago: PlanesDePagoScreen,
  PlanesArchivados: PlanesArchivadosScreen,
  PlanesDePagoDetalle: PlanesDePagoDetalleScreen,
}
const sell = (id: string, costoTotal: number, values: Partial<Movimiento> = {}) =>
  saveMovimiento(
    { id, clienteId: 'olga', metodoPago: 'credito', costoTotal, unidadesTotales: 2, ...values },
    { productoId: 'cafe', cantidad: 2, precioUnitario: costoTotal / 2 },
  )
const confirmButton = () => screen.getByRole('button', { name: 'Confirmar Abono' })

beforeEach(async () => {
  await openCounter()
  jest.mocked(sendBusinessNotification).mockClear()
})

it('keeps open plans and archived ones apart, also when their customer is gone', async () => {
  await write('test', (tx) => tx.insert(clientes).values({ id: 'hugo', nombre: 'Hugo', userId: 'ana' }))
  await sell('open', 1250)
  await sell('orphan', 80, { clienteId: 'gone', metodoPago: 'apartado' })
  await saveAbono(await sell('paid', 100, { clienteId: 'hugo' }), 99.999)
  await sell('elsewhere', 100, { tiendaId: 'norte' })

  openPage(pages, 'PlanesDePago')
  await screen.findByText('Olga')
  for (const owed of ['$1,250.00', '$80.00']) screen.getByLabelText(owed)
  screen.getByText('Cliente eliminado')
  expect(screen.getAllByText('Pendiente')).toHaveLength(2)
  // Olga pays here what she bought in the other store, if she is served by somebody who works there, too.
  act(() => signIn('ana'))
  fireEvent.changeText(screen.getByPlaceholderText('Buscar por cliente...'), 'olga')
  await screen.findByText(/ · norte$/)
  fireEvent.changeText(screen.getByPlaceholderText('Buscar por cliente...'), '')
  await waitFor(() => expect(screen.queryByText(/ · norte$/)).toBeNull())
  // What is owed to a store that was closed is still owed.
  await act(() => write('test', (tx) => tx.delete(tiendas).where(eq(tiendas.id, 'norte'))))
  await waitFor(() => expect(screen.getAllByText('Pendiente')).toHaveLength(3))
  press('Planes Archivados')
  await screen.findByText('Hugo')
  screen.getByLabelText('$100.00')
  expect(screen.getAllByText('Pagado')).toHaveLength(1)
})

it('says that there are no plans only to a store that never had one', async () => {
  openPage(pages, 'PlanesDePago')
  await screen.findByText('No hay cuentas pendientes.')
  await saveAbono(await sell('paid', 100), 100)
  await waitFor(() => expect(screen.queryByText('No hay cuentas pendientes.')).toBeNull())
})

it('takes one instalment for two taps, and no more than is owed', async () => {
  await saveAbono(await sell('v', 1250), 1000)
  openPage(pages, 'AddAbonoModal', { movimientoId: 'v' })
  await screen.findByText('Abonar total restante')
  for (const amount of ['', '0.001', '250.01', 'x']) {
    type('Monto a abonar', amount)
    expect(confirmButton()).toBeDisabled()
  }
  type('Monto a abonar', '250.01')
  screen.getByText('El abono no puede superar el saldo pendiente ($250.00)')
  press('Transferencia')
  press('Abonar total restante')
  press('Confirmar Abono')
  press('Confirmar Abono')
  await waitFor(() => expect(openRoute()).toBe('Dashboard'))
  const taken = (await db.select().from(abonos)).filter(({ monto }) => monto === 250)
  expect(taken).toMatchObject([{ metodoPago: 'Transferencia', tiendaId: 'centro', userId: 'ana' }])
  await waitFor(() => expect(sendBusinessNotification).toHaveBeenCalledTimes(1))
  expect(sendBusinessNotification).toHaveBeenCalledWith('ana', {
    titulo: '✅ Plan de pago liquidado (centro)',
    mensaje: 'Se registró un abono de $250.00 y el plan quedó completamente pagado.\nCliente: Olga',
    tipo: 'success',
    alertSwitch: 'abonosVencidosAlertEnabled',
  })
})

it('says why a plan takes no instalments', async () => {
  await sell('v', 1250, { estadoCompra: 'cancelada' })
  openPage(pages, 'AddAbonoModal', { movimientoId: 'v' })
  await screen.findByText('No se pueden registrar abonos en un plan de pago cancelado.')
  type('Monto a abonar', '10')
  expect(confirmButton()).toBeDisabled()
})

it('shows how a balance comes about, and the note for the ticket', async () => {
  await sell('v', 900, { comentarios: 'Molido grueso' })
  await saveAbono('v', 200)
  await saveAbono('v', 100, { metodoPago: 'Tarjeta' })
  await write('test', (tx) =>
    tx.insert(movimientoDescuentos).values({
      movimientoId: 'v',
      titulo: 'Cliente frecuente',
      tipo: 'amount',
      valor: 100,
      montoDescuento: 100,
      userId: 'ana',
    }),
  )
  openPage(pages, 'PlanesDePagoDetalle', { movimientoId: 'v' })
  await screen.findByText('Olga')
  for (const sum of ['$1,000.00', '-$100.00', '-$300.00', '$600.00']) screen.getByLabelText(sum)
  screen.getByText('Molido grueso')
  // Beto may not edit sales.
  expect(screen.queryByRole('button', { name: /^Eliminar/ })).toBeNull()
  const [abono] = await db.select().from(abonos)
  await expect(removeAbono(abono!)).rejects.toThrow('No tienes permiso')

  act(() => signIn('ana'))
  fireEvent.press(await screen.findByRole('button', { name: 'Eliminar abono de $200.00' }))
  press('Eliminar')
  await screen.findByLabelText('$800.00')
})

it('leaves nobody waiting for a customer, an order or a sale that is gone', async () => {
  await sell('v', 900, { clienteId: 'gone', ordenServicioId: 'gone' })
  openPage(pages, 'PlanesDePagoDetalle', { movimientoId: 'v' })
  await screen.findByText('Cliente eliminado')
  screen.unmount()
  openPage(pages, 'PlanesDePagoDetalle', { movimientoId: 'gone' })
  await screen.findByText('No se encontró la venta')
})

it('calls a repair without an agreed price neither paid nor owed, also on its ticket', async () => {
  await saveOrden('bici', { estado: 'pendiente', costoReparacion: 0, abono: 200, movimientoId: 'v' })
  await saveMovimiento({ id: 'v', clienteId: 'olga', metodoPago: 'apartado', ordenServicioId: 'bici' })
  await saveAbono('v', 200)
  openPage(pages, 'PlanesDePagoDetalle', { movimientoId: 'v' })
  await screen.findByText('Por determinar tras revisión')
  expect(screen.queryByText('Pagado')).toBeNull()
  press('Compartir ticket')
  await waitFor(() => expect(screen.getAllByText('Por determinar tras revisión')).toHaveLength(2))
})

it.each([
  ['repair', { ordenServicioId: 'bici' }],
  // Its sale doesn't name it.
  ['repair of an older version', {}],
])(
  'names the device of a %s in the list, and charges its price on the ticket, whatever its parts cost',
  async (_, sale) => {
    await saveOrden('bici', { costoReparacion: 920, movimientoId: 'v' })
    await sell('v', 1040, { ...sale, costoTotal: 920 })
    openPage(pages, 'PlanesDePago')
    fireEvent.press(await screen.findByText(/^Venta del .* · Bicicleta Benotto$/))
    await screen.findByText('Productos (2)')
    press('Compartir ticket')
    await screen.findByText('Reparación: Bicicleta Benotto (No frena)')
    screen.getByText('1 x $920.00')
  },
)

it('cancels the sale of a cancelled repair once, whoever looks at it', async () => {
  await saveOrden('bici', { estado: 'cancelado', movimientoId: 'v' })
  await saveMovimiento({ id: 'v', clienteId: 'olga', metodoPago: 'apartado', costoTotal: 800 })
  const readSale = async () => (await db.select().from(movimientos))[0]!
  openPage(pages, 'PlanesDePagoDetalle', { movimientoId: 'v' })
  // The plan and its order.
  expect(await screen.findAllByText('Cancelado')).toHaveLength(2)
  screen.getByText('Orden de Taller #00007')
  await waitFor(async () => expect((await readSale()).estadoCompra).toBe('cancelada'))
  const sale = await readSale()
  screen.unmount()
  openPage(pages, 'PlanesDePagoDetalle', { movimientoId: 'v' })
  expect(await screen.findAllByText('Cancelado')).toHaveLength(2)
  expect(await readSale()).toEqual(sale)
})
