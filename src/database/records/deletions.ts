import { DAY } from '../../lib/dates'

/** So long the cloud remembers that a record was deleted, in ms. */
export const DELETION_KEPT = 30 * DAY

/** Who has heard nothing for so long reads everything anew: he would keep what all others have deleted. */
export const TOO_LONG_AWAY = DELETION_KEPT - 5 * DAY
