import { screen } from '@testing-library/react-native'
import { saveOrden } from '../../database/testing/testShop'
import { openCounter } from '../../session/testCounter'
import { openPage } from '../../ui/testPages'
import { TallerScreen } from './TallerScreen'

it('gives an order another folio that comes in with one of the orders on the page', async () => {
  await openCounter()
  await saveOrden('una', { numeroOrden: 1 })
  openPage({ Taller: TallerScreen }, 'Taller')
  await screen.findByText('#00001')
  await saveOrden('otra', { numeroOrden: 1, fechaIngreso: 2000 })
  expect(await screen.findByText('#00002')).toBeTruthy()
  expect(screen.getByText('#00001')).toBeTruthy()
})
