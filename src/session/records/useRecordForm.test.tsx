import { fireEvent, render, screen, waitFor } from '@testing-library/react-native'
import { database, write } from '../../database'
import { openNodeDriver } from '../../database/file/nodeDriver'
import { perfiles, tiendas, usuarios } from '../../database/tables'
import { DialogHost, FormSheet, TextField, ThemeProvider } from '../../ui'
import { useSheet } from '../../ui/navigation'
import { type Account, useAuthStore } from '../business/useAuthStore'
import { useDatabaseSelectionStore } from '../business/useDatabaseSelectionStore'
import { queryTienda } from '../tiendas/tiendasQueries'
import { useRecordForm } from './useRecordForm'

const calls: unknown[][] = []
const note =
  (name: string) =>
  async (...args: unknown[]) => {
    calls.push([name, ...args])
    return 'nueva'
  }

function Form({ id }: { id?: string }) {
  const { form, fields, change } = useRecordForm({
    sheet: useSheet(note('closed')),
    record: id ? queryTienda(id) : undefined,
    blank: { nombre: '', telefono: '' },
    isComplete: ({ nombre }) => nombre !== '',
    create: note('create'),
    update: ({ id }, changes) => note('update')(id, changes),
    onSaved: note('saved'),
    rights: { create: 'sucursales_crear', edit: 'sucursales_editar', remove: 'sucursales_eliminar' },
    removal: {
      title: 'Eliminar Tienda',
      question: async ({ nombre }) => `¿También los productos de ${nombre}?`,
      failure: 'No se pudo eliminar.',
      remove: ({ id }) => note('remove')(id),
    },
    failure: 'No se pudo guardar.',
  })
  return (
    <FormSheet form={form} icon="store" title="Tienda" action="Guardar" missing={{ title: 'No está' }}>
      <TextField label="Nombre" value={fields.nombre} onChangeText={(nombre) => change({ nombre })} />
      <TextField label="Teléfono" value={fields.telefono} onChangeText={(telefono) => change({ telefono })} />
    </FormSheet>
  )
}

const open = (id?: string) =>
  render(
    <ThemeProvider>
      <Form id={id} />
      <DialogHost />
    </ThemeProvider>,
  )
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text)
const signIn = (uid: string) => useAuthStore.getState().setUser({ uid, email: `${uid}@correo.mx` } as Account)

beforeEach(async () => {
  calls.length = 0
  await database.open(openNodeDriver())
  await write('shop', async (tx) => {
    await tx.insert(tiendas).values({ id: 'centro', store__id: 's1', nombre: 'Centro', userId: 'lupita' })
    await tx
      .insert(perfiles)
      .values({ id: 'p', nombre: 'Vendedor', sucursalesEliminar: false, userId: 'lupita' })
    await tx
      .insert(usuarios)
      .values({ nombre: 'Ana', correoElectronico: 'ana@correo.mx', perfilId: 'p', userId: 'lupita' })
  })
  useDatabaseSelectionStore.setState({ selectedOwnerId: 'lupita' })
  signIn('lupita')
})

it('hands a new record to whoever opened it, before the sheet is gone', async () => {
  open()
  expect(screen.queryByRole('button', { name: 'Eliminar Tienda' })).toBeNull()
  type('Nombre', 'Norte')
  press('Guardar')
  await waitFor(() => expect(calls).toHaveLength(3))
  expect(calls).toEqual([['create', { nombre: 'Norte', telefono: '' }], ['saved', 'nueva', true], ['closed']])
})

it('saves of a stored record only what was changed', async () => {
  open('centro')
  await screen.findByDisplayValue('Centro')
  type('Nombre', 'Centro 2')
  type('Nombre', 'Centro')
  type('Teléfono', '442')
  press('Guardar')
  await waitFor(() => expect(calls).toHaveLength(3))
  expect(calls.slice(0, 2)).toEqual([
    ['update', 'centro', { telefono: '442' }],
    ['saved', 'centro', false],
  ])
})

it('deletes after a question, and only for those who may', async () => {
  signIn('ana')
  const { unmount } = open('centro')
  await screen.findByDisplayValue('Centro')
  await waitFor(() => expect(screen.getByRole('button', { name: 'Guardar' })).toBeEnabled())
  expect(screen.queryByRole('button', { name: 'Eliminar Tienda' })).toBeNull()
  unmount()

  signIn('lupita')
  open('centro')
  await screen.findByDisplayValue('Centro')
  type('Nombre', 'Centro 2')
  press('Eliminar Tienda')
  await screen.findByText('¿También los productos de Centro 2?')
  expect(calls).toEqual([])
  press('Eliminar')
  await waitFor(() => expect(calls).toEqual([['remove', 'centro'], ['closed']]))
})
