import { screen } from '@testing-library/react-native'
import { write } from '../../database'
import { saveAbono, saveMovimiento } from '../../database/testing/testShop'
import { deleteDocument } from '../../ledger/documents/deleteDocument'
import { openCounter, signIn } from '../../session/testCounter'
import { openPage } from '../../ui/testPages'
import { DetallesDeMovimientosScreen } from './DetallesDeMovimientosScreen'

it('shows what a deleted sale was, so that it can be entered again, and nothing to do with it', async () => {
  await openCounter()
  signIn('ana')
  const movimientoId = await saveMovimiento(
    { clienteId: 'olga', metodoPago: 'credito', costoTotal: 150 },
    { productoId: 'cafe', cantidad: 2, precioUnitario: 75 },
  )
  await saveAbono(movimientoId, 50)
  await write('test', (tx) => deleteDocument(tx, movimientoId))
  openPage({ DetallesDeMovimiento: DetallesDeMovimientosScreen }, 'DetallesDeMovimiento', { movimientoId })
  await screen.findByText('Eliminado por ana')
  await screen.findByText('2 uds. x $75.00')
  for (const text of ['Olga', 'cafe']) screen.getByText(text)
  for (const gone of [/Saldo Pendiente/, 'Ver plan']) expect(screen.queryByText(gone)).toBeNull()
  for (const name of ['Editar', 'Eliminar']) expect(screen.queryByRole('button', { name })).toBeNull()
})
