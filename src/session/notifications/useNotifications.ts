import { useEffect } from 'react'
import { useAuthStore } from '../business/useAuthStore'
import { useDatabaseSelectionStore } from '../business/useDatabaseSelectionStore'
import { followNotifications } from './followNotifications'
import { setupNotificationPressListeners } from './pushNotifications'
import { endLeftOverPushes, registerBusiness } from './pushTokens'

/** Brings the notices of whoever is signed in, and of the business that he has open, to this device. */
export function useNotifications(): void {
  const uid = useAuthStore(({ user }) => user?.uid)
  const email = useAuthStore(({ user }) => user?.email ?? null)
  const emailVerified = useAuthStore(({ user }) => user?.emailVerified ?? false)
  const businessId = useDatabaseSelectionStore(({ selectedOwnerId, isSelectionFinalized }) =>
    isSelectionFinalized ? selectedOwnerId : null,
  )
  useEffect(setupNotificationPressListeners, [])
  // Also while nobody is signed in.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each sign-in shows that there is a connection
  useEffect(() => void endLeftOverPushes(), [uid])
  useEffect(
    () => (uid ? followNotifications({ uid, email, emailVerified }) : undefined),
    [uid, email, emailVerified],
  )
  useEffect(() => {
    if (uid && businessId) void registerBusiness(uid, businessId)
  }, [uid, businessId])
}
