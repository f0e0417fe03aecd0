import { act, fireEvent, screen } from '@testing-library/react-native'
import { write } from '../../database'
import {
  type CorteHistorico,
  cortesHistoricos,
  gastos,
  type Movimiento,
  perfiles,
} from '../../database/tables'
import { saveAbono, saveMovimiento } from '../../database/testing/testShop'
import { openCounter, signIn } from '../../session/testCounter'
import { navigate } from '../../ui/navigation'
import { openPage, openRoute, press } from '../../ui/testPages'
import { DetalleCorteScreen } from './DetalleCorteScreen'
import { formatDuration } from './formatDuration'

const pages = { DetalleCorte: DetalleCorteScreen }
const HOUR = 3_600_000
const noon = new Date(2026, 5, 1, 12).getTime()
const openTab = (name: RegExp) => fireEvent.press(screen.getByRole('tab', { name }))

const saveCorte = (id: string, fechaCorte: number, values: Partial<CorteHistorico> = {}) =>
  write('test', (tx) =>
    tx.insert(cortesHistoricos).values({
      id,
      fechaCorte,
      userId: 'ana',
      tiendaId: 'centro',
      cajeroId: 'Beto',
      createdAt: fechaCorte,
      esperadoEfectivo: 0,
      contadoEfectivo: 0,
      discrepancia: 0,
      montoRetirado: 0,
      fondoRestante: 0,
      ...values,
    }),
  )
const save = (values: Partial<Movimiento>, ...lines: Parameters<typeof saveMovimiento>[1][]) =>
  saveMovimiento({ fecha: noon, metodoPago: 'efectivo', ...values }, ...lines)

beforeEach(async () => {
  await openCounter()
  await saveCorte('before', noon - HOUR, { fondoRestante: 500 })
  await saveCorte('cut', noon + HOUR, { esperadoEfectivo: 700, discrepancia: -25.5, comentarios: 'Faltó' })
})

it('explains the expected cash by the rules of the till', async () => {
  await save({ costoTotal: 200 })
  await save({ costoTotal: 999, fecha: noon - HOUR })
  // No method tells where the money went, and a quotation has not happened.
  await save({ costoTotal: 40, metodoPago: '' })
  const compra = { tipoMovimiento: 'Compra', metodoPago: 'caja', costoTotal: 60 } as const
  await save({ ...compra, estadoCompra: 'Cotizacion' })
  await save({ ...compra, estadoCompra: 'Pendiente' })
  await save({ tipoMovimiento: 'Devolución', metodoPago: 'tarjeta', costoTotal: -30 })
  const plan = await save({ metodoPago: 'credito', costoTotal: 300 })
  await saveAbono(plan, 80, { metodoPago: 'Tarjeta', fecha: noon })
  await saveAbono(await save({ costoTotal: 0 }), 70, { fecha: noon })

  openPage(pages, 'DetalleCorte', { corteId: 'cut' })
  await screen.findByText('$25.50 Faltante')
  screen.getByText('Faltó')
  screen.getByText(/11:00 → 01\/06\/2026 13:00/)
  screen.getByText('(2h 0m)')
  const amounts = ['$500.00', '+$200.00', '-$60.00', '$640.00', '$50.00', '$300.00']
  for (const amount of amounts) screen.getByLabelText(amount)
  screen.getByText('Movimientos (6)')
  screen.getByText('Abonos (1)')
  press('Volver')
  expect(openRoute()).toBe('Dashboard')
})

it('lists what was moved, and hides what the shop pays from those who may not know', async () => {
  await save({ costoTotal: 75 }, { productoId: 'cafe', cantidad: 0, precioUnitario: 75 })
  await save(
    { costoTotal: 160, unidadesTotales: 2 },
    { id: 'kit', productoId: 'taza', cantidad: 2, precioUnitario: 80 },
    { parentId: 'kit', productoId: 'cafe', cantidad: 2, precioUnitario: 0 },
  )
  await save(
    { tipoMovimiento: 'Compra', metodoPago: 'caja', costoTotal: 66, estadoCompra: 'Completado' },
    { productoId: 'cafe', cantidad: 2, precioUnitario: 33 },
  )
  // It only lowers what the customer owes: no cash was paid back.
  const owed = { estadoCompra: JSON.stringify({ montoReembolsado: 0, descontarCaja: true }) }
  await save(
    { ...owed, tipoMovimiento: 'Devolución', costoTotal: -80, numeroDocumento: 503, unidadesTotales: 1 },
    { parentId: 'sold', productoId: 'taza', nombreManual: 'devolucion_vendible', cantidad: 1 },
  )
  await save(
    { tipoMovimiento: 'Comprobacion de stock', metodoPago: 'contado' },
    { productoId: 'taza', cantidad: 7 },
  )
  // A repair that is paid in instalments arrives as those.
  await save({ metodoPago: 'Apartado', comentarios: 'Taller #7', costoTotal: 900 })

  signIn('ana')
  openPage(pages, 'DetalleCorte', { corteId: 'cut' })
  await screen.findByText('Movimientos (5)')
  openTab(/Movimientos/)
  await screen.findByText('2 artículos • 2 unidades')
  for (const text of [/^0x cafe/, /^2x taza/, 'Devolución #503', '$80.00 c/u', '$33.00 c/u']) {
    screen.getByText(text, { exact: false })
  }
  screen.getByText('12:00 • #503')
  screen.getByText('12:00 • Comprobación')
  expect(screen.getAllByLabelText('$66.00')).toHaveLength(2)
  await write('test', (tx) => tx.update(perfiles).set({ preciosCompraVer: false }))
  act(() => signIn('beto'))
  await screen.findAllByText('---')
  expect(screen.queryByText('$33.00 c/u')).toBeNull()
  expect(screen.queryByLabelText('$66.00')).toBeNull()
  openTab(/Balance/)
  await screen.findByText('1 compra')
  screen.getByText('---')
})

it('lists in the first cut what was saved after it with a day before its shift', async () => {
  signIn('ana')
  await saveCorte('first', noon + HOUR, { tiendaId: 'norte', createdAt: noon })
  const before = { tiendaId: 'norte', fecha: noon - HOUR }
  await save({ ...before, costoTotal: 45, createdAt: noon + 2 * HOUR })
  await save({ ...before, costoTotal: 60, createdAt: noon - HOUR })
  openPage(pages, 'DetalleCorte', { corteId: 'first' })
  await screen.findByText('Movimientos (1)')
  screen.getByText('Cambió después del corte: +$45.00')
})

it('shows rows only to who may see their kind, and a cut only to who works in its store', async () => {
  await write('test', async (tx) => {
    await tx.update(perfiles).set({ gastosVer: false, ventasVer: false })
    await tx
      .insert(gastos)
      .values({ nombre: 'Renta', importe: 222, fecha: noon, tiendaId: 'centro', userId: 'ana' })
  })
  await save({ costoTotal: 75 }, { productoId: 'cafe', cantidad: 1, precioUnitario: 75 })
  await saveCorte('other', noon + HOUR, { tiendaId: 'norte', comentarios: 'Sobró cambio' })
  openPage(pages, 'DetalleCorte', { corteId: 'cut' })
  // The sums are for everybody, or the cut would explain nothing.
  await screen.findByLabelText('-$222.00')
  expect(screen.queryByRole('tab', { name: /^(Gastos|Abonos)/ })).toBeNull()
  openTab(/^Movimientos/)
  await screen.findByText('No tienes permiso para ver los movimientos de este turno')

  act(() => navigate('DetalleCorte', { corteId: 'other' }))
  await screen.findByText('Acceso Restringido')
  expect(screen.queryByText('Sobró cambio')).toBeNull()
})

it('says so when there is no such cut, and shows it as soon as it arrives', async () => {
  openPage(pages, 'DetalleCorte', { corteId: 'late' })
  await screen.findByText('No se encontró la información del corte de caja.')
  await act(() => saveCorte('late', noon + 2 * HOUR))
  await screen.findByText('Sin diferencia')
})

it('tells how long a shift went on', () => {
  const minutes = [0, 59, 61, 1565]
  expect(minutes.map((length) => formatDuration(noon, noon + length * 60_000))).toEqual([
    '0 min',
    '59 min',
    '1h 1m',
    '26h 5m',
  ])
  expect(formatDuration(0, noon)).toBe('Turno de corte')
})
