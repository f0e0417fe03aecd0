import { Loading, Screen } from '../ui'

/** A spinner while the sign-in or the choice of a business is being checked. */
export const LoadingScreen = () => (
  <Screen scroll={false}>
    <Loading />
  </Screen>
)
