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
})

it.each(['PlanesDePagoDetalle', 'DetallesDeMovimiento'] as const)(
  'names what came back of a sale, and what was handed out for it: %s',
  async (page) => {
    openPage(pages, page, { movimientoId: 'sale' })
    await screen.findByText(/Devuelto: 1$/)
    screen.getByText('taza')
    if (page !== 'PlanesDePagoDetalle') return
    press('Compartir ticket')
    await screen.findByText('ENTREGADO A CAMBIO')
    expect(screen.getAllByText(/Devuelto: 1$/)).toHaveLength(2)
  },
)
