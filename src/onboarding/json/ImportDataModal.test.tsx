import { fireEvent, screen } from '@testing-library/react-native'
import { openCounter, signIn } from '../../session/testCounter'
import { openPage, press } from '../../ui/testPages'
import { ImportDataModal } from './ImportDataModal'

// Here the address of a file is its text.
jest.mock('../../device/files', () => ({ readText: async (text: string) => text }))

const fileUri = JSON.stringify({
  metadata: { version: 1 },
  data: { products: [{ id: 1, name: 'Pan', stock: 5 }], bills: [{ id: 1, name: 'Luz', amount: 250 }] },
})
const summary = { products: 1, documents: 0, bills: 1, fileName: 'respaldo.json', fileUri }

it('asks each time which store a file is from, and once more where another one has its pieces', async () => {
  await openCounter()
  signIn('ana')
  const importInto = async (store: string) => {
    openPage({ ImportDataModal }, 'ImportDataModal', { summary })
    await screen.findByText('¿De qué sucursal es este archivo?')
    expect(screen.queryByRole('radio', { checked: true })).toBeNull()
    press('Iniciar Importación')
    await screen.findByText('Falta elegir')
    press('OK')
    fireEvent.press(screen.getByRole('radio', { name: store }))
    press('Iniciar Importación')
  }
  await importInto('centro')
  await screen.findByText('La importación de datos se completó correctamente.')
  press('OK')
  await importInto('norte')
  await screen.findByText('Este archivo ya está en centro')
  press('Dejar como está')
  await screen.findByText('Este archivo ya está en centro. No entró nada nuevo.')
  press('OK')
  await importInto('norte')
  await screen.findByText('Este archivo ya está en centro')
  press('Ponerlas en norte')
  await screen.findByText('La importación de datos se completó correctamente.')
  press('OK')
})

it('says into which store a file comes where the user works in one only', async () => {
  await openCounter()
  openPage({ ImportDataModal }, 'ImportDataModal', { summary })
  await screen.findByText('Se guarda en centro')
})
