import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { eq } from 'drizzle-orm'
import { db, write } from '../../database'
import {
  productos,
  productoUbicaciones,
  stockPorTienda,
  UNLIMITED_STOCK,
  ubicaciones,
} from '../../database/tables'
import { saveProducto } from '../../database/testing/testShop'
import { openCounter } from '../../session/testCounter'
import { navigate } from '../../ui/navigation'
import { openPage, press } from '../../ui/testPages'
import { InventarioScreen } from './InventarioScreen'

// Where a button stands is known only on a real page.
jest.mock('../../ui/lists/MoreMenu', () => {
  const { Text } = jest.requireActual('react-native')
  return {
    MoreMenu: ({ items }: { items: { label: string; onPress: () => void }[] }) =>
      items.map(({ label, onPress }) => (
        <Text key={label} onPress={onPress}>
          {label}
        </Text>
      )),
  }
})

const common = { userId: 'ana', isDeleted: false }
const stock = (productoId: string, stockActual: number) =>
  write('test', (tx) =>
    tx.insert(stockPorTienda).values({ ...common, productoId, tiendaId: 'centro', stockActual }),
  )
const search = (text: string) =>
  fireEvent.changeText(screen.getByPlaceholderText('Buscar por nombre, descripcion o codigo...'), text)
const openMenu = (item: string) => fireEvent.press(screen.getByText(item))
const tick = async (name: string) => fireEvent.press(await screen.findByRole('checkbox', { name }))

beforeEach(async () => {
  await openCounter()
  openPage({ Inventario: InventarioScreen }, 'Inventario')
  await screen.findByRole('button', { name: 'cafe' })
})

it('shows the stock of a product with an unlimited variant as unlimited', async () => {
  await saveProducto('azul', { parentId: 'taza' })
  await stock('taza', UNLIMITED_STOCK)
  await stock('azul', UNLIMITED_STOCK)
  expect(await screen.findByText('Ilimitado')).toBeTruthy()
  expect(screen.getByText('∞')).toBeTruthy()
})

it('shows what the home page counted, until that is taken away', async () => {
  await stock('cafe', 0)
  await stock('taza', 50)
  act(() => navigate('Inventario', { filter: 'out_of_stock' }))
  await waitFor(() => expect(screen.queryByRole('button', { name: 'taza' })).toBeNull())
  await screen.findByRole('button', { name: 'cafe' })
  search('taza')
  await screen.findByText('Oculto por un filtro')
  press('Buscar en todo')
  await screen.findByRole('button', { name: 'taza' })
  expect(screen.queryByRole('button', { name: 'Agotado' })).toBeNull()

  act(() => navigate('Inventario', { filter: 'out_of_stock' }))
  await screen.findByRole('button', { name: 'cafe' })
  search('ta')
  press('Agotado')
  await screen.findByRole('button', { name: 'taza' })
  await waitFor(() => expect(screen.queryByRole('button', { name: 'cafe' })).toBeNull())
})

it('opens the products found through their variants, and closes them with the search', async () => {
  await saveProducto('azul', { parentId: 'taza', attributesSummary: 'Azul' })
  await screen.findByText('Ver 1 variante')
  search('azul')
  expect(await screen.findByText('Azul')).toBeTruthy()
  search('')
  expect(screen.queryByText('Azul')).toBeNull()
})

it('groups products, and a synchronisation meanwhile leaves the typing alone', async () => {
  openMenu('Agrupar como variantes')
  await tick('cafe')
  expect(screen.getByText('1 seleccionado')).toBeTruthy()
  await tick('taza')
  search('cafe')
  expect(await screen.findByText('Agrupar (1)')).toBeTruthy()
  expect(screen.getByRole('button', { name: 'Agrupar (1)' })).toBeDisabled()
  search('')
  await screen.findByText('Agrupar (2)')
  press('Agrupar (2)')

  const name = await screen.findByLabelText('Nombre del Producto Padre (Contenedor)')
  fireEvent.changeText(name, ' ')
  press('Crear Grupo')
  // Said aloud, too: the wrong field may lie out of sight.
  expect(await screen.findAllByText(/^Por favor ingresa un nombre/)).toHaveLength(2)
  press('OK')
  fireEvent.changeText(name, 'Desayuno')
  await act(() =>
    write('sync', (tx) => tx.update(productos).set({ nombre: 'té' }).where(eq(productos.id, 'taza'))),
  )
  await screen.findByRole('checkbox', { name: 'té' })
  expect(name).toHaveDisplayValue('Desayuno')
  // Two variants of one value could not be told apart.
  fireEvent.changeText(screen.getByLabelText(/^#1/), 'Taza ')
  press('Crear Grupo')
  expect(await screen.findAllByText('Este valor se repite.')).toHaveLength(3)
  press('OK')
  fireEvent.changeText(screen.getByLabelText(/^#1/), 'Café')
  press('Crear Grupo')
  expect(await screen.findByText('Se ha creado el producto "Desayuno" con 2 variantes.')).toBeTruthy()
  press('Aceptar')
  expect(await screen.findByRole('button', { name: 'Desayuno' })).toBeTruthy()
})

it('asks before it takes products off their shelves', async () => {
  await write('test', async (tx) => {
    await tx.insert(ubicaciones).values({ ...common, id: 'a', nombre: 'Estante A', tiendaId: 'centro' })
    await tx.insert(productoUbicaciones).values({ ...common, productoId: 'cafe', ubicacionId: 'a' })
  })
  openMenu('Asignar Ubicación')
  press('Seleccionar todos')
  await screen.findByText('2 seleccionados')
  press('Continuar a Ubicación')
  press('Guardar Asignación')
  expect(await screen.findByText('2 productos quedarán sin ubicación en esta tienda.')).toBeTruthy()
  press('Cancelar')
  expect(await db.select().from(productoUbicaciones)).toMatchObject([{ isDeleted: false }])
  fireEvent.press(screen.getByRole('radio', { name: 'Estante A' }))
  press('Guardar Asignación')
  await waitFor(async () => expect(await db.select().from(productoUbicaciones)).toHaveLength(2))
})
