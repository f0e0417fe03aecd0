import { fireEvent, render, screen, waitFor } from '@testing-library/react-native'
import { signOut } from 'firebase/auth'
import { useDatabaseSelectionStore } from '../session/business/useDatabaseSelectionStore'
import { auth } from '../session/firebase/firebase'
import { unregisterFcmToken } from '../session/notifications/pushTokens'
import { showNotice } from '../session/sync/dataSet/dataSetNotice'
import { DialogHost, ThemeProvider } from '../ui'
import { DataSetNotices } from './DataSetNotices'
import { SelectDatabaseModal } from './SelectDatabaseModal'

jest.mock('firebase/auth', () => ({ ...jest.requireActual('firebase/auth'), signOut: jest.fn() }))
jest.mock('../session/notifications/pushTokens')

it('shows who invites, whatever he calls his business', () => {
  useDatabaseSelectionStore.setState({
    availableDatabases: [
      { ownerId: 'beto', ownerEmail: 'beto@correo.mx', isOwnDatabase: true },
      { ownerId: 'x', ownerEmail: 'x@otro.mx', businessName: 'beto@correo.mx', isOwnDatabase: false },
    ],
    isSelectionModalVisible: true,
  })
  render(<SelectDatabaseModal />, { wrapper: ThemeProvider })
  expect(screen.getByText(/^Base de Datos Compartida/)).toHaveTextContent(/x@otro.mx/)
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
