import * as device from '../../device/notifications'
import { pause } from '../../lib/slices'
import { navigate } from '../../ui/navigation'
import { linkOf } from './notificationLink'
import { openRecordOf } from './openRecordOf'
import { isHidden } from './useNotificationsStore'

/** How long the page of a notice that started the app waits for the first screens, in ms. */
const START_TIME = 1000

/** Creates the channel that Android needs to show notices. An existing one keeps what the user has set there. */
export async function initializeNotificationChannel(): Promise<void> {
  try {
    await device.createChannel('Notificaciones Quimbo')
  } catch (error) {
    console.warn('[notifications] the channel could not be created:', error)
  }
}

export async function requestNotificationPermission(): Promise<boolean> {
  try {
    return await device.askToNotify({
      title: 'Permiso de Notificaciones',
      message: 'Quimbo necesita permiso para enviarte alertas importantes sobre tu inventario y ventas.',
      buttonNeutral: 'Preguntar Luego',
      buttonNegative: 'Cancelar',
      buttonPositive: 'Permitir',
    })
  } catch (error) {
    console.warn('[notifications] the permission could not be asked for:', error)
    return false
  }
}

/** Shows the pushes that arrive while the app is open. */
export function setupForegroundNotificationListener(): () => void {
  return device.onPush(({ id, title, body, picture, data }) => {
    if (isHidden(data.alertSwitch)) return
    const notice = {
      id: data.notifId || id || 'fcm_notif',
      title: title || 'Quimbo',
      body: body ?? '',
      picture,
      data: { ...data, screen: data.screen ?? '', corteId: data.corteId ?? '' },
    }
    device
      .showNotice(notice)
      .catch((error) => console.warn('[notifications] a push could not be shown:', error))
  })
}

/** Opens what a pressed notice is about, also the one that started the app. */
export function setupNotificationPressListeners(): () => void {
  openFirstPress().catch((error) => console.warn('[notifications] the first notice is unknown:', error))
  return device.onPress(handleNotificationNavigation)
}

async function openFirstPress() {
  const data = await device.takeFirstPress()
  await pause(START_TIME)
  handleNotificationNavigation(data)
}

export function handleNotificationNavigation(data: unknown): void {
  const openRecord = openRecordOf(data)
  if (openRecord) openRecord()
  else if (linkOf(data).screen === 'MetasVentas') navigate('MetasVentas')
}
