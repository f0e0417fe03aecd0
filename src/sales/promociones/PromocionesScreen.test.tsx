import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { db, write } from '../../database'
import { perfiles, promocionesConfig } from '../../database/tables'
import { DAY } from '../../lib/dates'
import { openCounter, signIn } from '../../session/testCounter'
import { openPage, press, type } from '../../ui/testPages'
import { PromocionesScreen } from './PromocionesScreen'
import { createPromocion } from './promocionesService'
import { newPromocion, type PromocionFields } from './promocionFields'

const open = () => openPage({ Promociones: PromocionesScreen }, 'Promociones')

beforeEach(async () => {
  await openCounter()
  signIn('ana')
})

it('saves no promotion for all goods while somebody is looking for some', async () => {
  open()
  await screen.findByText('No tienes promociones')
  press('Crear Promoción')
  type('Nombre de la Promoción', '2x1 en café')
  const [condition] = await screen.findAllByLabelText('Buscar Producto/Servicio')
  fireEvent.changeText(condition!, 'caf')
  press('Guardar Promoción')
  // In a dialog, and above the hits.
  await waitFor(() =>
    expect(screen.getAllByText('Elige «caf» de la lista o borra el texto.')).toHaveLength(2),
  )
  press('OK')
  expect(await db.$count(promocionesConfig)).toBe(0)
})

it('gives goods away whatever discount was typed before', async () => {
  open()
  await screen.findByText('No tienes promociones')
  press('Crear Promoción')
  type('Nombre de la Promoción', '2x1 en café')
  fireEvent.press(screen.getByRole('radio', { name: 'Descuento %' }))
  type('Porcentaje de Descuento (%)', '150')
  fireEvent.press(screen.getByRole('radio', { name: 'Gratis' }))
  press('Guardar Promoción')
  await screen.findByText('Promoción guardada correctamente.')
})

it('keeps the goods of a promotion when their kind, which is chosen already, is tapped again', async () => {
  open()
  await screen.findByText('No tienes promociones')
  press('Crear Promoción')
  const [condition] = await screen.findAllByLabelText('Buscar Producto/Servicio')
  fireEvent.changeText(condition!, 'caf')
  fireEvent.press(await screen.findByRole('button', { name: /^cafe/ }))
  await screen.findByRole('button', { name: 'cafe' })
  const kind = (name: string) => fireEvent.press(screen.getAllByRole('radio', { name })[0]!)
  kind('Producto')
  screen.getByRole('button', { name: 'cafe' })
  kind('Marca')
  expect(screen.queryByRole('button', { name: 'cafe' })).toBeNull()
})

it('says in words whether each promotion applies, and leaves changes to those who set prices', async () => {
  const today = Date.now()
  const rules: Partial<PromocionFields>[] = [
    { name: 'de hoy', limitedDates: true, endDate: today },
    { name: 'de ayer', limitedDates: true, endDate: today - DAY },
    { name: 'sin fechas', endDate: today - DAY },
    { name: 'apagada', isActive: false },
    { name: 'de nada', condType: 'category', condTargets: ['gone'] },
  ]
  for (const rule of rules) await createPromocion({ ...newPromocion(1), ...rule })
  open()
  await screen.findByText(/una categoría eliminada/)
  expect(screen.getAllByRole('switch')).toHaveLength(5)
  const states = () =>
    screen.getAllByText(/^(Activa|Terminada|Inactiva|Sin efecto)$/).map(({ children }) => children[0])
  // By the names of the promotions.
  const expected = ['Inactiva', 'Terminada', 'Activa', 'Sin efecto', 'Activa']
  expect(states()).toEqual(expected)

  await write('test', (tx) => tx.update(perfiles).set({ productosEditar: false }))
  act(() => signIn('beto'))
  await waitFor(() => expect(screen.queryAllByRole('switch')).toEqual([]))
  expect(states()).toEqual(expected)
  for (const change of [/^Editar/, /^Eliminar/, /^Crear/]) {
    expect(screen.queryByRole('button', { name: change })).toBeNull()
  }
})
