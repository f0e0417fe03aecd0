import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { lt } from 'drizzle-orm'
import { db, write } from '../database'
import { perfiles, productos } from '../database/tables'
import { saveMovimiento, saveStocked } from '../database/testing/testShop'
import { useActiveStore } from '../session/business/useActiveStore'
import { openCounter } from '../session/testCounter'
import { navigationRef } from '../ui/navigation'
import { openPage, openRoute, press, type } from '../ui/testPages'
import { ActivityHistoryScreen } from './actividad/ActivityHistoryScreen'
import { VentasPorBienesScreen } from './bienes/VentasPorBienesScreen'
import { InformesNavigator } from './InformesNavigator'
import { InformesScreen } from './InformesScreen'
import { VentasPorMesScreen } from './meses/VentasPorMesScreen'
import { MovimientoStockScreen } from './movimientos/MovimientoStockScreen'
import { ReabastecimientoScreen } from './reabastecimiento/ReabastecimientoScreen'

const pages = {
  InformesMain: InformesScreen,
  Reabastecimiento: ReabastecimientoScreen,
  MovimientoStock: MovimientoStockScreen,
  VentasPorBienes: VentasPorBienesScreen,
  ActivityHistory: ActivityHistoryScreen,
}

beforeEach(openCounter)
afterEach(() => jest.restoreAllMocks())

it('opens a report from the menu', async () => {
  openPage(pages, 'InformesMain')
  await screen.findByText('Movimiento de Stock')
  press(/^Informe de Reabastecimiento/)
  await screen.findByText('Analizando inventario...')
  expect(openRoute()).toBe('Reabastecimiento')
})

it('closes every report to those who may not see them, whichever way they come', async () => {
  await write('test', (tx) => tx.update(perfiles).set({ informesVer: false }))
  openPage({ Informes: InformesNavigator }, 'Informes')
  const reports = navigationRef.getRootState()!.routes[1]!.state!.routeNames!
  expect(reports.length).toBeGreaterThan(6)
  for (const report of reports) {
    screen.unmount()
    openPage({ Informes: InformesNavigator }, 'Informes', { screen: report } as never)
    await screen.findByText('Acceso Restringido')
    expect(openRoute()).toBe(report)
  }
  screen.unmount()
  // What happened is no report, but costs are costs.
  await write('test', (tx) => tx.update(perfiles).set({ preciosCompraVer: false }))
  const now = Date.now()
  await saveMovimiento({ fecha: now, costoTotal: 120 })
  await saveMovimiento({ fecha: now, costoTotal: 480, tipoMovimiento: 'Compra' })
  openPage(pages, 'ActivityHistory')
  await screen.findByText('Compra de Mercancía')
  expect(screen.getByLabelText('+$120.00')).toBeVisible()
  expect(screen.getByText('---')).toBeVisible()
  expect(screen.queryByLabelText('-$480.00')).toBeNull()
})

it('stays on its page of what is to be bought, as long as there is one', async () => {
  for (let index = 10; index < 31; index++) await saveStocked(`p${index}`, 0)
  openPage(pages, 'Reabastecimiento')
  await screen.findByText('1-20 de 23')
  press('Página siguiente')
  screen.getByText('21-23 de 23')
  expect(screen.getByRole('button', { name: 'Página siguiente' })).toBeDisabled()
  await write('test', (tx) => tx.update(productos).set({ isDeleted: true }).where(lt(productos.id, 'p15')))
  press('Actualizar')
  await screen.findByText('1-17 de 17')
  expect(screen.queryByText(/^Página/)).toBeNull()
})

it('never shows the figures of another choice or store for long', async () => {
  await saveMovimiento({ fecha: Date.now() }, { productoId: 'cafe', cantidad: 2 })
  openPage(pages, 'MovimientoStock')
  await screen.findByText('cafe')
  const read = jest.spyOn(db, 'values').mockImplementation(() => new Promise(() => {}) as never)
  press('Año')
  await screen.findByText('Cargando...')
  expect(screen.queryByText('cafe')).toBeNull()

  jest.spyOn(console, 'error').mockImplementation(() => {})
  read.mockRejectedValue(new Error('disk'))
  press('Mes')
  await screen.findByText('Error al cargar los datos de movimiento de stock')
  read.mockRestore()
  press('Reintentar')
  await screen.findByText('cafe')
  act(() => void useActiveStore.setState({ activeStoreId: 'norte' }))
  expect(screen.queryByText('cafe')).toBeNull()
  await screen.findByText('Sin movimientos en este período')
})

it('offers all years also while one of them is read', async () => {
  const today = new Date().getFullYear()
  for (const year of [today - 1, today - 2]) await saveMovimiento({ fecha: new Date(year, 5).getTime() })
  openPage({ InformesMain: VentasPorMesScreen }, 'InformesMain')
  await screen.findByText('Facturación Anual')
  const choose = (year: number) => fireEvent.press(screen.getByRole('combobox', { name: `Año: ${year}` }))
  choose(today)
  jest.spyOn(db, 'values').mockImplementation(() => new Promise(() => {}) as never)
  fireEvent.press(screen.getByText(`${today - 1}`))
  await screen.findByText('Cargando...')
  choose(today - 1)
  screen.getByText(`${today - 2}`)
})

it.each(['MovimientoStock', 'VentasPorBienes'] as const)(
  '%s lets people type: it looks when they pause, and reads nothing again',
  async (name) => {
    const fecha = Date.now()
    await saveMovimiento({ fecha }, { productoId: 'cafe', cantidad: 2 }, { productoId: 'taza', cantidad: 1 })
    openPage(pages, name)
    await screen.findByText('cafe')
    const read = jest.spyOn(db, 'values')
    type('Buscar producto...', 'Café')
    screen.getByText('taza')
    await waitFor(() => expect(screen.queryByText('taza')).toBeNull())
    screen.getByText('cafe')
    expect(read).not.toHaveBeenCalled()
    await act(async () => {})
  },
)
