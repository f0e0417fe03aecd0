import AsyncStorage from '@react-native-async-storage/async-storage'
import type { Tienda } from '../../database/tables'

/** Ids of stores that a device remembers of a business. */
export interface RememberedStores {
  /** Where this user worked last. */
  last: string | null
  /** Where whoever used the device last worked: a new user begins there. */
  lastOfDevice: string | null
  /** The store that was taken from this user while he worked there. */
  lost: string | null
}

const deviceKey = (ownerId: string) => `@active_tienda_id_${ownerId}`
export const lastStoreKey = (ownerId: string, userId: string | undefined) =>
  `${deviceKey(ownerId)}_${userId ?? 'anon'}`
const lostStoreKey = (ownerId: string, userId: string | undefined) =>
  `${lastStoreKey(ownerId, userId)}_perdida`

export const readRememberedStores = async (
  ownerId: string,
  userId: string | undefined,
): Promise<RememberedStores> => ({
  last: await AsyncStorage.getItem(lastStoreKey(ownerId, userId)),
  lastOfDevice: await AsyncStorage.getItem(deviceKey(ownerId)),
  lost: await AsyncStorage.getItem(lostStoreKey(ownerId, userId)),
})

const isAmong = (allowed: readonly Pick<Tienda, 'id'>[], wanted: string | null) =>
  allowed.some(({ id }) => id === wanted)

/**
 * The store to open, of those that the user may enter (oldest first): the one that was taken from him, if he has it back,
 * else where he worked last, else the oldest.
 */
export function chooseStore<Store extends Pick<Tienda, 'id'>>(
  allowed: readonly Store[],
  { last, lastOfDevice, lost }: RememberedStores,
): Store | undefined {
  const find = (wanted: string | null) => allowed.find(({ id }) => id === wanted)
  return find(lost) ?? find(last ?? lastOfDevice) ?? allowed[0]
}

/** Remembers the store that `chooseStore` gave, and the one that the user has lost with it. */
export async function rememberChosenStore(
  ownerId: string,
  userId: string | undefined,
  { last, lost }: RememberedStores,
  chosen: Tienda | undefined,
  allowed: readonly Tienda[],
): Promise<void> {
  if (chosen) await AsyncStorage.setItem(lastStoreKey(ownerId, userId), chosen.id)
  if (lost && chosen?.id === lost) await AsyncStorage.removeItem(lostStoreKey(ownerId, userId))
  else if (last && !lost && !isAmong(allowed, last))
    await AsyncStorage.setItem(lostStoreKey(ownerId, userId), last)
}

/** Remembers a store that the user has picked himself: from now on he misses no other one. */
export async function rememberPickedStore(
  ownerId: string,
  userId: string | undefined,
  tiendaId: string,
): Promise<void> {
  await AsyncStorage.setItem(lastStoreKey(ownerId, userId), tiendaId)
  await AsyncStorage.setItem(deviceKey(ownerId), tiendaId)
  await AsyncStorage.removeItem(lostStoreKey(ownerId, userId))
}
