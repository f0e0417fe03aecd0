import { sendWaiting } from './NotificationService'
import { setupNotificationsSyncListener } from './notificationInbox'
import {
  initializeNotificationChannel,
  requestNotificationPermission,
  setupForegroundNotificationListener,
} from './pushNotifications'
import { type Recipient, registerFcmToken, registerUser } from './pushTokens'

/** Brings the notices of a signed-in user to this device, until the function that it returns is called. */
export function followNotifications(user: Recipient): () => void {
  const { uid, emailVerified } = user
  let isFollowing = true
  const stops = [setupNotificationsSyncListener(uid)]
  // Needed without push messages, too: others find the user by it when they write to his inbox.
  void registerUser(user)
  void sendWaiting(uid)
  void requestNotificationPermission().then((isGranted) => {
    // He may have signed out before he answered.
    if (!isGranted || !isFollowing) return
    void initializeNotificationChannel()
    if (emailVerified) void registerFcmToken(uid)
    stops.push(setupForegroundNotificationListener())
  })
  return () => {
    isFollowing = false
    for (const stop of stops) stop()
  }
}
