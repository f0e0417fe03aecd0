import { db, useLive } from '../../database'
import { sameEverywhere } from '../../database/query/conditions'
import { usuarios } from '../../database/tables'
import { isLocalUser } from '../../session/business/localUser'
import { useAuthStore } from '../../session/business/useAuthStore'
import type { OwnProfile } from './perfilPropio'

const queryOwnRecord = (email: string) =>
  db.select().from(usuarios).where(isLocalUser(email)).orderBy(sameEverywhere(usuarios)).limit(1)

/**
 * What the signed-in user has told about himself. His record comes first: his account hears of changes only with a
 * connection, and other devices hear of those of the account at the next sign-in.
 */
export function useOwnProfile(): OwnProfile {
  const user = useAuthStore((state) => state.user)
  const { data } = useLive(user?.email ? queryOwnRecord(user.email) : undefined)
  const usuario = data?.[0]
  return {
    nombre: usuario?.nombre ?? user?.displayName ?? '',
    telefono: usuario?.telefono ?? user?.phoneNumber ?? '',
    photoUrl: usuario?.photoUrl || user?.photoURL || '',
  }
}
