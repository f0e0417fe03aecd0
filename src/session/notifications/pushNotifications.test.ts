import * as device from '../../device/notifications'
import { navigate } from '../../ui/navigation'
import {
  handleNotificationNavigation,
  setupForegroundNotificationListener,
  setupNotificationPressListeners,
} from './pushNotifications'

jest.mock('../../device/notifications')
jest.mock('../../ui/navigation', () => ({ navigate: jest.fn() }))

const phone = jest.mocked(device)
beforeEach(() => jest.clearAllMocks())

it.each([
  [{ screen: 'DetalleCorte', corteId: 'c1' }, ['DetalleCorte', { corteId: 'c1' }]],
  [{ screen: '', data: { screen: 'DetalleCorte', corteId: 'c1' } }, ['DetalleCorte', { corteId: 'c1' }]],
  [{ screen: 'MetasVentas', data: '{"metaId":1}' }, ['MetasVentas']],
  [{ screen: 'DetalleCorte', corteId: '' }, undefined],
  [{ screen: 'DetalleOrdenTaller', data: { ordenId: 'o1' } }, ['DetalleOrdenTaller', { ordenId: 'o1' }]],
  [{ screen: 7 }, undefined],
  [null, undefined],
])('%j opens %j', (data, opened) => {
  handleNotificationNavigation(data)
  expect(jest.mocked(navigate).mock.calls).toEqual(opened ? [opened] : [])
})

it('shows a push of the open app, whatever it lacks', async () => {
  phone.showNotice.mockResolvedValue()
  setupForegroundNotificationListener()
  const push = phone.onPush.mock.calls[0]![0]
  push({ id: 'm1', title: null, body: null, picture: null, data: { notifId: 'n1', screen: 'MetasVentas' } })
  push({ id: null, title: 'Corte', body: 'Listo', picture: 'https://foto', data: {} })
  expect(phone.showNotice.mock.calls.flat()).toMatchObject([
    { id: 'n1', title: 'Quimbo', body: '', data: { screen: 'MetasVentas', corteId: '' } },
    { id: 'fcm_notif', title: 'Corte', body: 'Listo', picture: 'https://foto', data: { screen: '' } },
  ])
})

it('opens the notice that started the app, once its screens are there', async () => {
  jest.useFakeTimers()
  phone.takeFirstPress.mockResolvedValue({ screen: 'MetasVentas' })
  setupNotificationPressListeners()
  await jest.advanceTimersByTimeAsync(500)
  expect(navigate).not.toHaveBeenCalled()
  await jest.advanceTimersByTimeAsync(500)
  expect(navigate).toHaveBeenCalledWith('MetasVentas')
  jest.useRealTimers()
})
