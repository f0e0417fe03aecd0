import { screen } from '@testing-library/react-native'
import { PlanesDePagoDetalleScreen } from '../../customers/planes/PlanesDePagoDetalleScreen'
import { DocumentType, ReturnLineKind } from '../../database/tables'
import { saveMovimiento } from '../../database/testing/testShop'
import { openCounter } from '../../session/testCounter'
import { openPage, press } from '../../ui/testPages'
import { DetallesDeMovimientosScreen } from './DetallesDeMovimientosScreen'

const pages = {
  PlanesDePagoDetalle: PlanesDePagoDetalleScreen,
  DetallesDeMovimiento: DetallesDeMovimientosScreen,
}

beforeEach(async () => {
  await openCounter()
  await saveMovimiento(
    { id: 'sale', clienteId: 'olga', metodoPago: 'apartado', costoTotal: 150 },
    { id: 'coffee', productoId: 'cafe', cantidad: 2, precioUnitario: 75 },
  )
  await saveMovimiento(
    { tipoMovimiento: DocumentType.devolucion, costoTotal: -45 },
    { productoId: 'cafe', parentId: 'coffee', cantidad: 1, nombreManual: ReturnLineKind.vendible },
    { productoId: 'taza', cantidad: 1, precioUnitario: 30, nombreManual: ReturnLineKind.cambio },
  )
  // Two more mugs for the other bag of coffee.
  await saveMovimiento(
    {
      tipoMovimiento: DocumentType.devolucion,
      costoTotal: 15,
      metodoPago: 'efectivo',
      fecha: new Date(2027, 5, 16).getTime(),
    },
    { productoId: 'cafe', parentId: 'coffee', cantidad: 1, nombreManual: ReturnLineKind.vendible },
    { productoId: 'taza', cantidad: 3, precioUnitario: 30, nombreManual: ReturnLineKind.cambio },
  )
})

it.each(['PlanesDePagoDetalle', 'DetallesDeMovimiento'] as const)(
  'names what came back of a sale, what was handed out for it, and all money that went to and fro: %s',
  async (page) => {
    openPage(pages, page, { movimientoId: 'sale' })
    await screen.findByText(/Devuelto: 2$/)
    screen.getByText('1 x $30.00')
    const paid = 'Diferencia pagada 16 jun 2027, Efectivo'
    screen.getByText(paid)
    if (page !== 'PlanesDePagoDetalle') return
    press('Compartir ticket')
    await screen.findByText('ENTREGADO A CAMBIO')
    expect(screen.getAllByText(/Devuelto: 2$/)).toHaveLength(2)
    expect(screen.getAllByText(paid)).toHaveLength(2)
    // 150.00, less what came back, plus what was paid back for it.
    for (const [label, amount] of [
      ['DEVOLUCIONES:', '-$45.00'],
      ['REEMBOLSADO:', '$45.00'],
      ['SALDO PENDIENTE:', '$150.00'],
    ] as const) {
      screen.getByText(label)
      // In the plan below, too.
      expect(screen.getAllByText(amount).length).toBeGreaterThan(1)
    }
  },
)
