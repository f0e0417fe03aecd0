import { Text } from '../ui'

/** What stands beside goods that `lacksPrice`. One element for all lines: with a new one each time they would be drawn again. */
export const withoutPrice = (
  <Text variant="bodySmall" color="orangeWarning">
    Sin precio
  </Text>
)
