import { integer, real, sqliteTable } from 'drizzle-orm/sqlite-core'

/** What the device knows of the cloud's clock: one row, or none before the first synchronisation. */
export const cloudClock = sqliteTable('cloud_clock', {
  id: integer('id').primaryKey(),
  /** The milliseconds by which it is ahead of this device's. */
  ahead: real('ahead').notNull(),
})

/** Somebody changes the date of a phone by more than this, in ms. The phone itself corrects its clock by less. */
const BY_HAND = 30_000

let ahead = 0
/** The latest time that is known to have come: read in the cloud, found in the file, or given by `cloudNow`. */
let latest = 0
/** The milliseconds by which the date of this device has fallen behind `latest`. */
let behind = 0
/** The milliseconds by which somebody has put back the date last. */
let putBackBy = 0
let onPutBack = () => {}

/** Sets what `cloudNow` adds to this device's clock. `cloudTime.ts` calls it whenever the table has changed. */
export const setAhead = (difference: number) => {
  ahead = difference
  latest = 0
  behind = 0
}

/** Notes a time that has come for certain: from then on it can't be earlier. */
export const noteTime = (time: number) => {
  latest = Math.max(latest, time)
}

/** Calls back when somebody has put back the date of this device. */
export const watchDate = (listener: () => void) => {
  onPutBack = listener
}

/**
 * A time in ms for measuring how long something takes: it goes on evenly when somebody changes the device's date. On phones, and
 * in some browsers, it stands still while the device sleeps.
 */
export const steadyNow = (): number => performance.now()

/** The milliseconds by which the date of this device was ahead of its steady clock after the last change. */
let aheadOfSteady = 0
let dateChanges = 0

/**
 * Gives how often the date of this device was changed. `cloudNow` calls it for each record that it dates: somebody may put the date
 * ahead, sell, and put it back at once.
 */
function countDateChanges(date: number): number {
  const difference = date - steadyNow()
  if (Math.abs(difference - aheadOfSteady) > BY_HAND) {
    aheadOfSteady = difference
    dateChanges++
  }
  return dateChanges
}

/** Gives a function that tells whether the date of this device was changed since, or the device has slept. */
export function noteDate(): () => boolean {
  const noted = countDateChanges(Date.now())
  return () => countDateChanges(Date.now()) !== noted
}

/** The milliseconds by which the cloud's clock is ahead of this device's, as far as this device knows. */
export const knownDifference = (): number => ahead

/**
 * The time by the cloud's clock, which all devices of a business share. Whatever is dated when it is saved is dated by
 * it: a phone that is an hour slow would lose stock and money with every count and cut. For the same reason it never
 * goes back: when somebody puts back the date of this device, it goes on until `cloudTime.ts` has looked into that.
 */
export const cloudNow = (): number => timeAt(Date.now())

/** `cloudNow` for the date that was just read: a busy phone can pause for long before it reads the next one. */
function timeAt(date: number): number {
  countDateChanges(date)
  const now = date + ahead
  if (now >= latest) behind = 0
  else if (now + behind < latest) {
    // Later than what was saved last: else a sale could seem part of the count before it.
    const step = latest + 1 - (now + behind)
    behind += step
    if (step > BY_HAND) {
      putBackBy = step
      onPutBack()
    }
  }
  noteTime(now + behind)
  return now + behind
}

/**
 * The cloud's time of a moment that was noted by this device's clock (`Date.now()`). Convert it when it is saved, not
 * when it is noted: a synchronisation in between may have corrected the difference of the clocks.
 */
export function cloudTimeOf(noted: number): number {
  const date = Date.now()
  const now = timeAt(date)
  // Noted before the date was put back.
  const ago = noted > date ? date + putBackBy - noted : date - noted
  return now - Math.max(0, ago)
}
