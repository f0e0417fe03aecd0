import { fireEvent, screen, waitFor } from '@testing-library/react-native'
import { db, write } from '../../database'
import { configuracionGlobal, empresas, ordenesServicio } from '../../database/tables'
import { saveOrden } from '../../database/testing/testShop'
import { openCounter } from '../../session/testCounter'
import { openPage, openRoute, press, type } from '../../ui/testPages'
import { useDialogs } from '../../ui/windows/dialogs'
import { ConfiguracionTallerScreen } from './ConfiguracionTallerScreen'

const open = () => openPage({ ConfiguracionTaller: ConfiguracionTallerScreen }, 'ConfiguracionTaller')
const settings = () => db.select().from(configuracionGlobal)
const save = () => screen.getByRole('button', { name: 'Guardar Configuración' })

beforeEach(async () => {
  useDialogs.setState({ queue: [] })
  await openCounter()
})

it('saves what was changed, and what the kind of business has decided so far', async () => {
  await write('test', (tx) =>
    tx.insert(empresas).values({ nombre: 'Sol', tipoNegocio: 'Celulares', userId: 'ana' }),
  )
  open()
  await screen.findByText('Solicitar Desbloqueo')
  expect(save()).toBeDisabled()
  type('Días', '366')
  expect(save()).toBeDisabled()
  type('Días', '1')
  type('Horas', '')
  // An empty field stands for the usual two hours.
  expect(screen.getByText(/preseleccionará 1 día\(s\) y 2 hora\(s\) después/)).toBeTruthy()
  type('Días de Garantía por Defecto', '2.5')
  expect(save()).toBeDisabled()
  type('Días de Garantía por Defecto', '60')
  press('Guardar Configuración')
  await waitFor(() => expect(openRoute()).toBe('Dashboard'))
  expect(await settings()).toMatchObject([
    {
      tallerModuloActivo: true,
      tallerDiasEntregaDefecto: 1,
      tallerDiasGarantiaDefecto: 60,
      tallerHorasEntregaDefecto: null,
      tallerPedirDesbloqueo: null,
    },
  ])
})

it('hides the settings of a workshop that is off, and closes gaps in the folios of one that is on', async () => {
  await saveOrden('o', { numeroOrden: 7 })
  open()
  await screen.findByText('Activar Módulo de Taller')
  expect(screen.queryByText('Solicitar Desbloqueo')).toBeNull()
  fireEvent.press(screen.getByRole('switch', { name: /Activar Módulo/ }))
  press('Reordenar Folios por Fecha')
  await screen.findByText('¡Folios actualizados correctamente! Se ajustaron 1 de 1 recibos de taller.')
  expect(await db.select().from(ordenesServicio)).toMatchObject([{ numeroOrden: 1 }])
})
