import { StyleSheet, View } from 'react-native'
import { getTimeAgo } from '../../../lib/dates'
import { ActivityRow } from '../../../reports/actividad/ActivityRow'
import type { ActivityRecords } from '../../../reports/actividad/activity'
import { useCloudNow } from '../../../session/useCloudNow'
import { Card, Icon, Loading, Rows, space, Text } from '../../../ui'
import { recentActivity } from '../recentActivity'
import type { SeeAll } from '../seeAll'

interface ActivityCardProps {
  recent?: ActivityRecords
  canSeeCosts: boolean
  /** Why what the user enters isn't here, if he may not see it. */
  unseen?: string
  link: SeeAll
}

export function ActivityCard({ recent, canSeeCosts, unseen, link }: ActivityCardProps) {
  const now = useCloudNow()
  const items = recent && recentActivity(recent, now)
  return (
    <Card title="Actividad reciente" link={items?.length ? link : undefined}>
      {items?.length ? (
        <Rows>
          {items.map((item) => (
            <ActivityRow
              key={item.id}
              item={item}
              when={getTimeAgo(item.time, now)}
              canSeeCosts={canSeeCosts}
            />
          ))}
          {unseen && (
            <Text variant="bodySmall" color="textSecondary" style={styles.unseen}>
              {unseen}
            </Text>
          )}
        </Rows>
      ) : (
        <View style={styles.empty}>
          {items ? (
            <>
              <Icon name={unseen ? 'eye-off-outline' : 'history'} size={32} color="textSecondary" />
              <Text variant="bodyMedium" color="textSecondary" style={styles.centered}>
                {unseen ?? 'No hay actividad en los últimos 2 días'}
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

const styles = StyleSheet.create({
  empty: {
    minHeight: 120,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
    padding: space.l,
    paddingTop: 0,
  },
  unseen: { paddingHorizontal: space.l, paddingVertical: space.m },
  centered: { textAlign: 'center' },
})
