import { act, render, screen } from '@testing-library/react-native'
import { database, receive } from '../../database'
import { openNodeDriver } from '../../database/file/nodeDriver'
import { ThemeProvider } from '../../ui'
import type { AuditDetails } from './auditDetails'
import { MovimientoHistorialModal } from './MovimientoHistorialModal'

const entry = (id: string, fecha: number, detalles: AuditDetails | string, more = {}) => ({
  id,
  fecha,
  movimiento_id: 'm1',
  tipo_accion: 'Edición',
  usuario_nombre: 'Ana',
  detalles: typeof detalles === 'string' ? detalles : JSON.stringify(detalles),
  ...more,
})
const open = (record: { movimientoId?: string; ordenServicioId?: string }) =>
  render(<MovimientoHistorialModal visible onClose={jest.fn()} numeroDocumento="#000007" {...record} />, {
    wrapper: ThemeProvider,
  })

beforeAll(() => database.open(openNodeDriver()))
beforeEach(() => database.reset())
afterAll(() => database.close())

it('shows what changed, newest first, and what is added meanwhile', async () => {
  const edit: AuditDetails = {
    resumen: 'Se cambió la venta',
    totalAnterior: 100,
    totalNuevo: 80,
    diferenciaTotal: -20,
    unidadesAnterior: 3,
    unidadesNuevo: 5,
    diferenciaUnidades: 2,
    productosModificados: [
      { nombre: 'Café', cantidadAnterior: 1, cantidadNueva: 0, diferenciaCantidad: -1, tipo: 'eliminado' },
    ],
    cambios: [{ campo: 'modelo', valorNuevo: 'G54' }],
  }
  await receive({
    movimiento_historial: [
      entry('e1', 1, edit, { orden_servicio_id: 'o1' }),
      entry('e2', 2, '{ roto', { tipo_accion: '', usuario_nombre: '' }),
      entry('e3', 3, 'De otra venta', { movimiento_id: 'm2' }),
    ],
  })
  open({ movimientoId: 'm1', ordenServicioId: 'o1' })
  await screen.findByText('Historial de Cambios (#000007)')
  expect((await screen.findAllByText(/^por /)).map((text) => text.props.children)).toEqual([
    ['por ', 'Usuario'],
    ['por ', 'Ana'],
  ])
  for (const text of [
    'Modificación',
    '{ roto',
    'Se cambió la venta',
    '$100.00',
    '$80.00',
    '-$20.00',
    '+2 uds',
    'Productos modificados (1)',
    '-1 ud',
    'modelo:',
    'G54',
  ]) {
    expect(screen.getByText(text)).toBeOnTheScreen()
  }
  await act(() => receive({ movimiento_historial: [entry('e4', 4, 'Se devolvió')] }))
  expect(await screen.findByText('Se devolvió')).toBeOnTheScreen()
})

it('knows the beginning of records that are older than the trail', async () => {
  await receive({
    movimientos: [{ id: 'm1', fecha: 1 }],
    ordenes_servicio: [
      {
        id: 'o1',
        numero_orden: 7,
        tipo_equipo: 'Celular',
        modelo: 'G54',
        cliente_nombre: 'Rosa',
        costo_reparacion: 1250,
      },
    ],
    // An order without a sale: its entries belong to no document.
    movimiento_historial: [entry('e1', 1, 'Recibido', { orden_servicio_id: 'o2', movimiento_id: '' })],
  })
  open({ movimientoId: '', ordenServicioId: 'o1' })
  expect(
    await screen.findByText('Orden #7 creada: Celular G54 (Rosa) - Presupuesto: $1,250.00'),
  ).toBeOnTheScreen()
  expect(screen.getByText(/^Esta orden fue registrada antes/)).toBeOnTheScreen()

  open({ movimientoId: 'm1' })
  expect(await screen.findByText('Creación inicial del documento')).toBeOnTheScreen()
  open({ movimientoId: 'm9' })
  expect(await screen.findByText(/^Sin registros de historial/)).toBeOnTheScreen()
})
