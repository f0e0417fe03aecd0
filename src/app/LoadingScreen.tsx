import { Loading, Screen } from '../ui'

/** Until it is known what to show. */
export const LoadingScreen = () => (
  <Screen scroll={false}>
    <Loading />
  </Screen>
)
