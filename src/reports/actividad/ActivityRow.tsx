import { Amount, Row, Text } from '../../ui'
import type { ActivityItem } from './activity'

interface ActivityRowProps {
  item: ActivityItem
  /** When it was. */
  when: string
  /** Others see no amounts that tell what goods cost. */
  canSeeCosts: boolean
}

export const ActivityRow = ({ item, when, canSeeCosts }: ActivityRowProps) => (
  <Row
    icon={item.icon}
    color={colorOf(item)}
    title={item.title}
    subtitle={when}
    right={<Flow item={item} isHidden={!!item.isCost && !canSeeCosts} />}
  />
)

const colorOf = ({ amount = 0, isValue }: ActivityItem) =>
  amount === 0 || isValue ? 'primary' : amount > 0 ? 'success' : 'danger'

function Flow({ item, isHidden }: { item: ActivityItem; isHidden: boolean }) {
  if (item.amount === undefined) return null
  if (!isHidden) return <Amount value={item.amount} signed={!item.isValue} />
  return (
    <Text variant="titleMedium" color={item.isValue ? 'text' : colorOf(item)}>
      ---
    </Text>
  )
}
