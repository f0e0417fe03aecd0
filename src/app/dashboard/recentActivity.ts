import { DAY } from '../../lib/dates'
import { type ActivityItem, type ActivityRecords, toActivity } from '../../reports/actividad/activity'
import { FEED_LENGTH } from './dashboardQueries'

/** The feed looks back two days, counted from now. */
export const RECENT = 2 * DAY

/** The newest things that happened in the store. */
export const recentActivity = (recent: ActivityRecords, now: number): ActivityItem[] =>
  toActivity(recent, 'recent')
    .filter(({ time }) => time >= now - RECENT)
    .slice(0, FEED_LENGTH)
