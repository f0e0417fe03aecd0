import { StyleSheet, View } from 'react-native'
import { getTimeAgo } from '../../../lib/dates'
import { Amount, Card, Icon, Loading, Row, Rows, space, Text, useNow } from '../../../ui'
import { type ActivityItem, type Recent, recentActivity } from '../recentActivity'
import type { SeeAll } from '../seeAll'

interface ActivityCardProps {
  recent?: Recent
  canSeeCosts: boolean
  link?: SeeAll
}

export function ActivityCard({ recent, canSeeCosts, link }: ActivityCardProps) {
  const now = useNow()
  const items = recent && recentActivity(recent, now)
  return (
    <Card title="Actividad reciente" link={items?.length ? link : undefined}>
      {items?.length ? (
        <Rows>
          {items.map((item) => (
            <Row
              key={item.id}
              icon={item.icon}
              color={colorOf(item)}
              title={item.title}
              subtitle={getTimeAgo(item.time, now)}
              right={<Flow item={item} isHidden={!!item.isCost && !canSeeCosts} />}
            />
          ))}
        </Rows>
      ) : (
        <View style={styles.empty}>
          {items ? (
            <>
              <Icon name="history" size={32} color="textSecondary" />
              <Text variant="bodyMedium" color="textSecondary" style={styles.centered}>
                No hay actividad en los últimos 2 días
              </Text>
            </>
          ) : (
            <Loading />
          )}
        </View>
      )}
    </Card>
  )
}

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

const styles = StyleSheet.create({
  empty: {
    minHeight: 120,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
    padding: space.l,
    paddingTop: 0,
  },
  centered: { textAlign: 'center' },
})
