import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { write } from '../../database'
import { servicios } from '../../database/tables'
import { openShop, saveProducto } from '../../database/testing/testShop'
import type { BarcodeCameraProps } from '../../device/BarcodeCamera'
import { useActiveStore } from '../../session/business/useActiveStore'
import { useDatabaseSelectionStore } from '../../session/business/useDatabaseSelectionStore'
import { goBack, navigate, navigationRef } from '../../ui/navigation'
import { Elsewhere, showHome } from '../../ui/testPages'
import { useScannerStore } from '../useScannerStore'
import { BarcodeScannerModal } from './BarcodeScannerModal'
import { BarcodeScannerScreen } from './BarcodeScannerScreen'

const mockCamera: { current?: BarcodeCameraProps } = {}
jest.mock('../../device/cameraAccess', () => ({ allowCamera: async () => true }))
jest.mock('../../device/BarcodeCamera', () => ({
  BarcodeCamera: (props: BarcodeCameraProps) => {
    mockCamera.current = props
    return null
  },
}))

const route = () => navigationRef.getCurrentRoute()
const see = (...codes: string[]) =>
  act(async () => {
    for (const code of codes) mockCamera.current!.onCode(code)
  })
const answer = async () => {
  const button = await screen.findByText('OK')
  await act(async () => fireEvent.press(button))
}
const register = (callback: (code: string) => void) => useScannerStore.getState().setOnScanSuccess(callback)

beforeEach(async () => {
  await openShop('centro')
  useDatabaseSelectionStore.setState({ selectedOwnerId: 'ana' })
  useActiveStore.getState().clearProductForModal()
  await saveProducto('refresco', { codigoBarras: '012345678905' })
  await saveProducto('despensa', { codigoBarras: 'KIT-1', isKit: true })
  const service = { id: 'corte', nombre: 'Corte', precioPublico: 1, categoriaId: '', userId: 'ana' }
  await write('test', (tx) => tx.insert(servicios).values({ ...service, codigoBarras: 'CORTE' }))
  showHome({
    Producto: Elsewhere,
    CrearKit: Elsewhere,
    BarcodeScanner: BarcodeScannerScreen,
    BarcodeScannerModal: BarcodeScannerModal,
  })
})

describe.each(['BarcodeScanner', 'BarcodeScannerModal'] as const)('%s', (scanner) => {
  it('goes back, and then gives the first code to the page that registered, once', async () => {
    const heard: unknown[] = []
    const next = () => {}
    register((code) => {
      heard.push(code, route()?.name, useScannerStore.getState().onScanSuccess)
      register(next)
    })
    act(() => navigate(scanner))
    await see('', ' ')
    expect(route()?.name).toBe(scanner)
    await see('7501', '7502')
    expect(heard).toEqual(['7501', 'Dashboard', null])
    expect(useScannerStore.getState().onScanSuccess).toBe(next)
  })

  it('forgets a page that registered, when the user leaves without a code', () => {
    register(() => {})
    act(() => navigate(scanner))
    act(goBack)
    expect(useScannerStore.getState().onScanSuccess).toBeNull()
  })

  it('takes a typed code where the camera is refused', async () => {
    const callback = jest.fn()
    register(callback)
    act(() => navigate(scanner))
    act(() => mockCamera.current!.onProblem('refused'))
    expect(screen.getByText('Dar Permiso')).toBeTruthy()
    expect(screen.getByRole('button', { name: 'Usar código' })).toBeDisabled()
    fireEvent.changeText(screen.getByLabelText('Código de barras'), ' 7501 ')
    fireEvent.press(screen.getByRole('button', { name: 'Usar código' }))
    expect(callback).toHaveBeenCalledWith('7501')
  })
})

it('leaves what it found for the document that opened it: a product, else a service', async () => {
  for (const [code, id] of [
    ['0012345678905', 'refresco'],
    ['CORTE', 'corte'],
  ] as const) {
    act(() => navigate('BarcodeScanner'))
    await see(code)
    await waitFor(() => expect(useActiveStore.getState().productScannedForModal?.id).toBe(id))
    expect(route()?.name).toBe('Dashboard')
  }
  act(() => navigate('BarcodeScanner'))
  await see('7777')
  await answer()
  expect(useActiveStore.getState().productScannedForModal?.id).toBe('corte')
})

it('opens the product in place of the inventory scanner, and goes on after a code that nobody knows', async () => {
  act(() => navigate('BarcodeScannerModal'))
  await see('', 'CORTE', 'KIT-1')
  expect(await screen.findByText('No se encontró ningún producto con el código "CORTE".')).toBeTruthy()
  await answer()
  // The camera still sees it.
  await see('CORTE')
  expect(screen.queryByText('Producto no encontrado')).toBeNull()
  await see('12345670', 'KIT-1')
  await answer()
  await see('012345678905')
  await waitFor(() => expect(route()).toMatchObject({ name: 'Producto', params: { productoId: 'refresco' } }))
  act(goBack)
  expect(route()?.name).toBe('Dashboard')
  act(() => navigate('BarcodeScannerModal'))
  await see('KIT-1')
  await waitFor(() => expect(route()).toMatchObject({ name: 'CrearKit', params: { kitId: 'despensa' } }))
})
