import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react-native'
import { signOut } from 'firebase/auth'
import { findInvitations } from '../session/business/checkInvitations'
import { chooseOtherBusiness } from '../session/business/chooseOtherBusiness'
import { useActiveStore } from '../session/business/useActiveStore'
import { type Account, useAuthStore } from '../session/business/useAuthStore'
import { useDatabaseSelectionStore } from '../session/business/useDatabaseSelectionStore'
import { auth } from '../session/firebase/firebase'
import { unregisterFcmToken } from '../session/notifications/pushTokens'
import { leaveDataSet, sendChanges } from '../session/sync/dataSet/dataSet'
import { showNotice } from '../session/sync/dataSet/dataSetNotice'
import { thisDevice } from '../session/sync/device'
import { DialogHost, ThemeProvider } from '../ui'
import { useUnsaved } from '../ui/forms/unsaved'
import { DataSetNotices } from './DataSetNotices'
import { SelectDatabaseModal } from './SelectDatabaseModal'

jest.mock('firebase/auth', () => ({ ...jest.requireActual('firebase/auth'), signOut: jest.fn() }))
jest.mock('../session/notifications/pushTokens')
jest.mock('../session/sync/dataSet/dataSet')
jest.mock('../session/business/checkInvitations', () => ({
  ...jest.requireActual('../session/business/checkInvitations'),
  findInvitations: jest.fn(),
}))

it('shows who invites, whatever he calls his business, and takes that for seen', () => {
  useAuthStore.getState().setUser({ uid: 'beto', email: 'beto@correo.mx' } as Account)
  useDatabaseSelectionStore.setState({
    availableDatabases: [
      { ownerId: 'beto', ownerEmail: 'beto@correo.mx', isOwnDatabase: true },
      { ownerId: 'x', ownerEmail: 'x@otro.mx', businessName: 'beto@correo.mx', isOwnDatabase: false },
    ],
    isSelectionModalVisible: true,
  })
  render(<SelectDatabaseModal />, { wrapper: ThemeProvider })
  expect(screen.getByText(/^Base de Datos Compartida/)).toHaveTextContent(/x@otro.mx/)
  expect(useDatabaseSelectionStore.getState().seenInvitations).toEqual({ beto: ['x'] })
})

it.each([
  ['offers other businesses', false, true],
  ['leaves a sale alone that was begun before they were found', true, false],
])('%s, and keeps the open one', async (_, isSelling, isOffered) => {
  useAuthStore.getState().setUser({ uid: 'beto', email: 'beto@correo.mx' } as Account)
  const open = { selectedOwnerId: 'beto', isSelectionFinalized: true }
  useDatabaseSelectionStore.setState({ ...open, isSelectionModalVisible: false })
  const sale = renderHook(() => useUnsaved(isSelling))
  const lupita = { ownerId: 'lupita', ownerEmail: 'lupita@correo.mx', isOwnDatabase: false }
  jest.mocked(findInvitations).mockResolvedValue([lupita])
  await act(chooseOtherBusiness)
  expect(useDatabaseSelectionStore.getState()).toMatchObject({ ...open, isSelectionModalVisible: isOffered })
  sale.unmount()
})

const LOST = /^2 cambios .* Si abres otro negocio ahora, se perderán\.$/

it('leaves a business only once the cloud answers, and its changes are sent or given up', async () => {
  const lupita = { ownerId: 'lupita', ownerEmail: 'lupita@correo.mx', isOwnDatabase: false }
  useDatabaseSelectionStore.setState({
    availableDatabases: [lupita],
    selectedOwnerId: 'beto',
    isSelectionFinalized: true,
    isSelectionModalVisible: true,
  })
  useActiveStore.setState({ loadActiveStore: async () => {} })
  const openBusiness = () => useDatabaseSelectionStore.getState().selectedOwnerId
  jest.mocked(sendChanges).mockResolvedValue(2)
  render(
    <ThemeProvider>
      <SelectDatabaseModal />
      <DialogHost />
    </ThemeProvider>,
  )
  const cloud = jest.spyOn(thisDevice.reachability, 'cloudTime').mockResolvedValue(1)
  cloud.mockRejectedValueOnce(new Error('offline'))
  for (const [question, answer, next] of [
    [/^No pudimos abrir el otro negocio\. Este sigue abierto\./, 'OK', 'beto'],
    [LOST, 'Cancelar', 'beto'],
    [LOST, 'Descartar', 'lupita'],
  ] as const) {
    fireEvent.press(screen.getByText(lupita.ownerEmail))
    await screen.findByText(question)
    expect(openBusiness()).toBe('beto')
    fireEvent.press(screen.getByText(answer))
    await waitFor(() => expect(screen.queryByText(answer)).toBeNull())
    await waitFor(() => expect(openBusiness()).toBe(next))
  }
  expect(leaveDataSet).toHaveBeenCalledWith({ discard: true })
})

it('ends the pushes of whoever signs out because the device holds the records of another business', async () => {
  jest.replaceProperty(auth, 'currentUser', { uid: 'beto' } as never)
  showNotice({ kind: 'otherOwner', ownerId: 'beto', unsent: 3 })
  render(
    <ThemeProvider>
      <DataSetNotices />
      <DialogHost />
    </ThemeProvider>,
  )
  fireEvent.press(await screen.findByText('Cerrar Sesión'))
  await waitFor(() => expect(signOut).toHaveBeenCalled())
  expect(unregisterFcmToken).toHaveBeenCalledWith('beto')
})
