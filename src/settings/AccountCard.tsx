import { useAuthStore } from '../session/business/useAuthStore'
import { Card, Circle, Row } from '../ui'
import { navigate, useRouteExists } from '../ui/navigation'

/** Who is signed in. Opens his profile. */
export function AccountCard() {
  const user = useAuthStore((state) => state.user)
  const hasProfile = useRouteExists('EditProfile')
  const name = user?.displayName?.trim()
  return (
    <Card>
      <Row
        large
        left={
          <Circle size={50} picture={user?.photoURL} letters={name ? [...name][0]!.toUpperCase() : 'U'} />
        }
        title={name || 'Usuario'}
        subtitle={user?.email ?? undefined}
        chevron={hasProfile}
        onPress={hasProfile ? () => navigate('EditProfile') : undefined}
      />
    </Card>
  )
}
