import { fireEvent, screen, waitFor } from '@testing-library/react-native'
import { db } from '../../database'
import { promocionesConfig } from '../../database/tables'
import { openCounter, signIn } from '../../session/testCounter'
import { openPage, press, type } from '../../ui/testPages'
import { PromocionesScreen } from './PromocionesScreen'
import { createPromocion } from './promocionesService'
import { newPromocion } from './promocionFields'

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

it('says that a promotion has no effect once its category is deleted', async () => {
  await createPromocion({ ...newPromocion(1), name: '2x1', condType: 'category', condTargets: ['gone'] })
  open()
  await screen.findByText(/una categoría eliminada/)
  expect(screen.getByText('Sin efecto')).toBeTruthy()
})
