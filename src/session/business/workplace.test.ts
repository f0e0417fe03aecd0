import { useActiveStore } from './useActiveStore'
import { type Account, useAuthStore } from './useAuthStore'
import { useDatabaseSelectionStore } from './useDatabaseSelectionStore'
import { workplace } from './workplace'

it('names owner, store and user, or what is missing', () => {
  const open = (selectedOwnerId: string | null) => useDatabaseSelectionStore.setState({ selectedOwnerId })
  open(null)
  expect(workplace).toThrow('Elige un negocio')
  open('lupita')
  expect(workplace).toThrow('Inicia sesión')
  useAuthStore.getState().setUser({ uid: 'ana' } as Account)
  expect(workplace).toThrow('Selecciona una tienda')
  useActiveStore.setState({ activeStoreId: 'centro', ownerId: 'lupita' })
  expect(workplace()).toMatchObject({ ownerId: 'lupita', tiendaId: 'centro', user: { uid: 'ana' } })
  // The store of the business that was open before.
  open('beto')
  expect(workplace).toThrow('Selecciona una tienda')
})
