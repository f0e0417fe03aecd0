import { DAY } from '../../lib/dates'

/** How long the cloud remembers that a record was deleted, in ms. */
export const DELETION_KEPT = 30 * DAY

/**
 * A device that wasn't synchronised for this time, in ms, downloads everything anew. It may have missed deletions that
 * the cloud has forgotten since.
 */
export const TOO_LONG_AWAY = DELETION_KEPT - 5 * DAY
