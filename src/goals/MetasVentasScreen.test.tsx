import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { db, write } from '../database'
import { historialMetas, metasVentas, perfiles } from '../database/tables'
import { saveMovimiento } from '../database/testing/testShop'
import { openCounter, signIn } from '../session/testCounter'
import { openPage, press, type } from '../ui/testPages'
import { MetasVentasScreen } from './MetasVentasScreen'
import { createMeta, deleteMeta, updateMeta } from './metasService'
import { readMeta, saveMeta } from './testMetas'

jest.mock('./metasService', () => {
  const actual = jest.requireActual('./metasService')
  return { ...actual, createMeta: jest.fn(actual.createMeta) }
})

const choose = (name: string) => fireEvent.press(screen.getByRole('radio', { name }))
const openTab = (name: string) => fireEvent.press(screen.getByRole('tab', { name }))
const open = () => openPage({ MetasVentas: MetasVentasScreen }, 'MetasVentas')

beforeEach(async () => {
  await openCounter()
  signIn('ana')
})

it('saves a goal once it has all that it needs, and keeps the typing when that fails', async () => {
  open()
  await screen.findByText('No hay metas en esta sección')
  press('Nueva Meta')
  const complains = async (text: string) => {
    await waitFor(() => expect(screen.getByRole('button', { name: 'Crear Meta' })).toBeEnabled())
    press('Crear Meta')
    await screen.findAllByText(text)
    press('OK')
  }
  await complains('Por favor ingresa un nombre para la meta.')
  screen.getByText('Por favor ingresa un nombre para la meta.')
  type('Nombre de la Meta', ' Centro ')
  choose('Combinada')
  await complains('Por favor selecciona una sucursal.')
  press('centro')
  await complains('Por favor selecciona un vendedor.')
  press('Beto')
  await complains('Por favor ingresa un objetivo numérico válido mayor a 0.')
  type('Monto Objetivo ($ MXN)', '50,000')
  press('80%')
  jest.mocked(createMeta).mockRejectedValueOnce(new Error('disk'))
  jest.spyOn(console, 'error').mockImplementationOnce(() => {})
  await complains('No se pudo guardar la meta.')
  await waitFor(() => expect(screen.getByRole('button', { name: 'Crear Meta' })).toBeEnabled())
  press('Crear Meta')
  press('Crear Meta')
  await screen.findByText('de $50,000.00')
  expect(await db.select().from(metasVentas)).toMatchObject([
    {
      nombre: 'Centro',
      tipoAmbito: 'combinada',
      tiendaId: 'centro',
      usuarioId: 'b',
      montoObjetivo: 50000,
      hitosHabilitados: '[50,100,120]',
      filtrosObjetivo: null,
      userId: 'ana',
    },
  ])
})

it('shows each goal where it belongs, with the newest figures', async () => {
  await saveMeta({ nombre: 'Mes', montoObjetivo: 100 })
  await saveMeta({ nombre: 'De norte', tipoAmbito: 'tienda', tiendaId: 'norte', montoObjetivo: 100 })
  await saveMeta({ nombre: 'En pausa', activa: false })
  open()
  await screen.findByText('Mes')
  screen.getByText('De norte')
  press('Globales')
  expect(screen.queryByText('De norte')).toBeNull()
  await saveMovimiento({ costoTotal: 130, fecha: Date.now(), metodoPago: 'efectivo' })
  await screen.findByText('No hay metas en esta sección')
  openTab('Cumplidas')
  screen.getByText('130%')
  openTab('Historial')
  await screen.findByText('En pausa')
  expect(screen.queryByText('Mes')).toBeNull()
})

it('shows what a recurring goal reached before, with what has come since', async () => {
  const meta = await saveMeta({ nombre: 'Cada mes', isRepetitiva: true, montoObjetivo: 100 })
  const before = { fechaInicio: meta.fechaInicio - 30 * 86_400_000, fechaFin: meta.fechaInicio - 1 }
  await write('test', (tx) =>
    tx.insert(historialMetas).values({
      ...before,
      metaId: meta.id,
      objetivo: 200,
      userId: 'ana',
      totalAlcanzado: 50,
      porcentajeAlcanzado: 25,
      cumplida: false,
    }),
  )
  await saveMovimiento({ costoTotal: 150, fecha: before.fechaInicio + 1, metodoPago: 'efectivo' })
  open()
  await screen.findByText('0%')
  openTab('Historial')
  await screen.findByText('75%')
  screen.getByText('de $200.00')
  expect(screen.queryByRole('button', { name: 'Editar Cada mes' })).toBeNull()

  // It stays what it was then, whatever becomes of the goal.
  const changes = {
    nombre: 'Piezas',
    tipoObjetivo: 'unidades',
    tipoAmbito: 'usuario',
    usuarioId: 'ana',
  } as const
  await act(() => updateMeta(meta, changes))
  await act(async () => deleteMeta(await readMeta(meta.id)))
  await saveMovimiento({ costoTotal: 10, fecha: before.fechaInicio + 2, metodoPago: 'efectivo' })
  await screen.findByText('80%')
  for (const text of ['Cada mes', 'GLOBAL', 'de $200.00']) screen.getByText(text)
})

it('lists sales only to who may see them, of the stores where he works, and lets nobody else change goals', async () => {
  const meta = await saveMeta()
  for (const [tiendaId, numeroDocumento] of [
    ['centro', 510],
    ['norte', 511],
  ] as const) {
    await saveMovimiento({
      tiendaId,
      numeroDocumento,
      costoTotal: 100,
      metodoPago: 'efectivo',
      fecha: Date.now(),
    })
  }
  signIn('beto')
  open()
  press(await screen.findByText('Mes').then(() => /^Mes/))
  await screen.findByText('#510')
  expect(screen.queryByText('#511')).toBeNull()
  await act(() => write('test', (tx) => tx.update(perfiles).set({ ventasVer: false })))
  await screen.findByText('No tienes permiso para ver las ventas de esta meta.')
  expect(screen.queryByText('#510')).toBeNull()
  expect(screen.queryByRole('button', { name: 'Eliminar Mes' })).toBeNull()
  await expect(deleteMeta(meta)).rejects.toThrow('No tienes permiso')
})

it('asks before it deletes a goal', async () => {
  const { id } = await saveMeta()
  open()
  await screen.findByText('Mes')
  press('Eliminar Mes')
  const _question = await screen.findByText(/¿Estás seguro/)
  expect((await readMeta(id)).isDeleted).toBe(false)
  fireEvent.press(screen.getAllByRole('button', { name: 'Eliminar' }).at(-1)!)
  await screen.findByText('No hay metas en esta sección')
  expect((await readMeta(id)).isDeleted).toBe(true)
})

it('lists what a goal counts in tables where the window has room', async () => {
  jest
    .spyOn(require('react-native'), 'useWindowDimensions')
    .mockReturnValue({ width: 1280, height: 800, scale: 1, fontScale: 1 })
  await saveMeta()
  const sale = { fecha: Date.now(), metodoPago: 'tarjeta', creadoPorNombre: 'Beto' }
  await saveMovimiento({ ...sale, costoTotal: 130, numeroDocumento: 501 })
  await saveMovimiento({ ...sale, costoTotal: 70, creadoPorNombre: null })
  open()
  fireEvent.press(await screen.findByText('Mes'))
  await screen.findByText('Ventas participantes (2)')
  for (const cell of ['Folio', 'Vendedor', 'Total', '#501', 'Beto', '$130.00']) screen.getByText(cell)
  expect(screen.getAllByText('—')).toHaveLength(2)
  expect(screen.getAllByText('Tarjeta')).toHaveLength(2)
  jest.restoreAllMocks()
})
