import { DAY } from '../../lib/dates'
import { type ActivityItem, type ActivityRecords, toActivity } from '../../reports/actividad/activity'

/** The feed looks back two days, counted from now. */
export const RECENT = 2 * DAY

/** As many as the feed shows: whatever else there is, only the newest of each kind can be among them. */
export const FEED_LENGTH = 5

/** The newest things that happened in the store. */
export const recentActivity = (recent: ActivityRecords, now: number): ActivityItem[] =>
  toActivity(recent, 'recent')
    .filter(({ time }) => time >= now - RECENT)
    .slice(0, FEED_LENGTH)
