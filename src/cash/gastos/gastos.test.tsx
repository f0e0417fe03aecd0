import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { database, db, write } from '../../database'
import { cortesHistoricos, gastos, perfiles } from '../../database/tables'
import { useActiveStore } from '../../session/business/useActiveStore'
import { openCounter } from '../../session/testCounter'
import { openPage, openRoute, press, type } from '../../ui/testPages'
import { startTellingOfClosedShifts } from '../tellOfClosedShifts'
import { AddGastoModal } from './AddGastoModal'
import { EnhancedGastosScreen } from './EnhancedGastosScreen'
import { createGasto, deleteGasto, updateGasto } from './gastosService'

const pages = { AddGastoModal, Gastos: EnhancedGastosScreen }
const read = () => db.select().from(gastos)
const agua = { nombre: 'Agua', importe: 80, fecha: undefined }

beforeEach(openCounter)

it('enters, edits and deletes an expense of the active store', async () => {
  openPage(pages, 'Gastos')
  await screen.findByText('No hay gastos registrados.')
  fireEvent.press(await screen.findByRole('button', { name: 'Nuevo Gasto' }))
  type('Descripción o concepto', ' Luz ')
  for (const wrong of ['', '0', '0.001', '-5', 'abc']) {
    type('Importe / Monto', wrong)
    expect(screen.getByRole('button', { name: 'Guardar Gasto' })).toBeDisabled()
  }
  type('Importe / Monto', '1,500')
  press('Guardar Gasto')
  press('Guardar Gasto')
  await waitFor(() => expect(openRoute()).toBe('Gastos'))
  const [luz, ...others] = await read()
  expect(others).toEqual([])
  expect(luz).toMatchObject({ nombre: 'Luz', importe: 1500, tiendaId: 'centro', userId: 'ana' })

  fireEvent.press(await screen.findByRole('button', { name: 'Editar Luz' }))
  await screen.findByDisplayValue('1500.00')
  type('Importe / Monto', '12,5')
  press('Guardar Cambios')
  await waitFor(() => expect(openRoute()).toBe('Gastos'))
  expect(await read()).toMatchObject([{ id: luz!.id, importe: 12.5, fecha: luz!.fecha }])

  press('Eliminar Luz')
  screen.getByText('¿Estás seguro de que quieres eliminar "Luz"?')
  press('Eliminar')
  await screen.findByText('No hay gastos registrados.')
})

it('saves nothing in place of an expense that could not be loaded, or without a store', async () => {
  openPage(pages, 'AddGastoModal', { gastoId: 'gone' })
  await screen.findByText('No se encontró el gasto')
  expect(screen.queryByRole('button', { name: /^Guardar/ })).toBeNull()
  await act(async () => useActiveStore.setState({ activeStoreId: null }))
  await expect(createGasto(agua)).rejects.toThrow('Selecciona una tienda')
  expect(await read()).toEqual([])
})

it('keeps the typing when saving fails', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {})
  openPage(pages, 'AddGastoModal')
  type('Descripción o concepto', 'Luz')
  type('Importe / Monto', '80')
  await waitFor(() => expect(screen.getByRole('button', { name: 'Guardar Gasto' })).toBeEnabled())
  await database.close()
  press('Guardar Gasto')
  await screen.findByText('No se pudo guardar el gasto.')
  press('OK')
  screen.getByDisplayValue('Luz')
})

it('asks for the right when it acts, and hides what a collaborator may not see', async () => {
  const id = await createGasto(agua)
  const nothing = { gastosVer: false, gastosCrear: false, gastosEditar: false, gastosEliminar: false }
  await write('test', (tx) => tx.update(perfiles).set(nothing))
  for (const action of [() => createGasto(agua), () => updateGasto(id, agua), () => deleteGasto(id)]) {
    await expect(action()).rejects.toThrow('No tienes permiso')
  }
  openPage(pages, 'Gastos')
  await screen.findByText('No tienes permiso para ver los gastos.')
  expect(screen.queryByRole('button', { name: 'Nuevo Gasto' })).toBeNull()
  // Who may enter one, but not see it, isn't told that there is none: he would enter it again.
  await act(() => write('test', (tx) => tx.update(perfiles).set({ gastosCrear: true })))
  await screen.findByText('Lo que registras se guarda, pero no tienes permiso para ver los gastos.')
})

it('says so when an expense falls into a shift that was cut', async () => {
  const amounts = { esperadoEfectivo: 0, contadoEfectivo: 0, discrepancia: 0, montoRetirado: 0 }
  await write('test', (tx) =>
    tx.insert(cortesHistoricos).values({
      ...amounts,
      fondoRestante: 0,
      userId: 'ana',
      tiendaId: 'centro',
      cajeroId: 'Ana',
      fechaCorte: 5000,
      createdAt: 1000,
    }),
  )
  const stop = startTellingOfClosedShifts()
  openPage(pages, 'Gastos')
  await createGasto({ ...agua, fecha: 4000 })
  await screen.findByText('Turno ya cortado')
  stop()
})
