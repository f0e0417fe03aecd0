import { DAY } from '../../lib/dates'
import { type ActivityItem, type ActivityRecords, toActivity } from '../../reports/actividad/activity'

/** How far back the feed of the home page goes, in ms. */
export const RECENT = 2 * DAY

/** How many entries the feed shows, and so how many of each kind of record have to be read. */
export const FEED_LENGTH = 5

/** The entries of the feed: the newest documents, instalments and expenses of the last two days. */
export const recentActivity = (recent: ActivityRecords, now: number): ActivityItem[] =>
  toActivity(recent, 'recent')
    .filter(({ time }) => time >= now - RECENT)
    .slice(0, FEED_LENGTH)
