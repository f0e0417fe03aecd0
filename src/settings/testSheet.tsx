import { screen } from '@testing-library/react-native'
import { database, write } from '../database'
import { openNodeDriver } from '../database/file/nodeDriver'
import { perfiles, tiendas, usuarios } from '../database/tables'
import type { Routes } from '../lib/routes'
import { type Account, useAuthStore } from '../session/business/useAuthStore'
import { useDatabaseSelectionStore } from '../session/business/useDatabaseSelectionStore'
import { openPage, openRoute } from '../ui/testPages'
import { AddPerfilModal } from './AddPerfilModal'
import { AddUsuarioModal } from './AddUsuarioModal'

/** For tests: a shop of Lupita's with two stores, two profiles and a cashier. */
export async function openShop() {
  await database.open(openNodeDriver())
  const userId = 'lupita'
  await write('shop', async (tx) => {
    await tx.insert(tiendas).values([
      { id: 'centro', store__id: 's1', nombre: 'Centro', createdAt: 1, userId },
      { id: 'norte', store__id: 's2', nombre: 'Norte', createdAt: 2, userId },
    ])
    await tx.insert(perfiles).values([
      {
        id: 'cajera',
        nombre: 'Cajera',
        ventasEliminar: false,
        sucursalesEditar: false,
        createdAt: 1,
        userId,
      },
      { id: 'admin', nombre: 'Administrador', isDefault: true, createdAt: 2, userId },
    ])
    await tx
      .insert(usuarios)
      .values({ id: 'ana', nombre: 'Ana', correoElectronico: 'ana@correo.mx', perfilId: 'cajera', userId })
  })
  signIn('lupita')
}

export function signIn(uid: string) {
  useAuthStore.getState().setUser({ uid, email: `${uid}@correo.mx` } as Account)
  useDatabaseSelectionStore.setState({ selectedOwnerId: 'lupita' })
}

/** For tests: a sheet over the page that opened it. */
export const openSheet = <Name extends 'AddUsuarioModal' | 'AddPerfilModal'>(
  name: Name,
  params?: Routes[Name],
) => openPage({ AddUsuarioModal, AddPerfilModal }, name, params)

export const isSheetOpen = () => openRoute() !== 'Dashboard'
export const saveButton = () => screen.getByRole('button', { name: /^Guardar/ })
