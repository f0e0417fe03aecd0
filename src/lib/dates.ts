export const MINUTE = 60_000
export const HOUR = 60 * MINUTE
/** 24 hours. Not the length of a day on which the clock is changed: use `setDate` to go from day to day. */
export const DAY = 24 * HOUR

/** The midnight that a day began with. */
export const startOfDay = (moment: number) => new Date(moment).setHours(0, 0, 0, 0)

export const isSameDay = (one: number, other: number) => startOfDay(one) === startOfDay(other)

/** How long ago a moment was: "Hace 4 min", "Hace 2 h", "Hace 1 d". */
export function getTimeAgo(moment: number, now = Date.now()): string {
  // Never below 0: the clock of the device that sent something may be a little ahead.
  const minutes = Math.max(0, Math.floor((now - moment) / MINUTE))
  if (minutes < 60) return `Hace ${minutes} min`
  const hours = Math.floor(minutes / 60)
  return hours < 24 ? `Hace ${hours} h` : `Hace ${Math.floor(hours / 24)} d`
}

const dayMonthYear = new Intl.DateTimeFormat('es-MX', { day: '2-digit', month: 'short', year: 'numeric' })
const dayAndTime = new Intl.DateTimeFormat('es-MX', {
  day: '2-digit',
  month: '2-digit',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
})

/** "14 mar 2026" */
export const formatDate = (moment: number) => dayMonthYear.format(moment)

const day = new Intl.DateTimeFormat('es-MX')

/** "14/3/2026" */
export const formatDay = (moment: number) => day.format(moment)

/** "2026-03-14", for the names of files. */
export function isoDay(moment: number): string {
  const date = new Date(moment)
  const twoDigits = (part: number) => String(part).padStart(2, '0')
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

/** "14/03/2026 09:05" */
export const formatDateTime = (moment: number) => dayAndTime.format(moment).replace(',', '')

/** "09:05" */
export const formatTime = (moment: number) => formatDateTime(moment).slice(-5)

const hourAndMinute = new Intl.DateTimeFormat('es-MX', { hour: '2-digit', minute: '2-digit', hour12: true })

/** "06:00 p.m." */
export const formatTime12h = (moment: number | Date) => hourAndMinute.format(moment)

/** "14 mar 2026 06:00 p.m." */
export const formatDateTime12h = (moment: number) => `${formatDate(moment)} ${formatTime12h(moment)}`

const hour24 = new Intl.DateTimeFormat('es-MX', { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' })

/** "18:00" */
export const formatTime24h = (moment: number) => hour24.format(moment)

const wholeDay = new Intl.DateTimeFormat('es-MX', {
  weekday: 'long',
  day: 'numeric',
  month: 'long',
  year: 'numeric',
})

/** "sábado, 14 de marzo de 2026" */
export const formatLongDate = (moment: number) => wholeDay.format(moment)

/**
 * The given day at the time of day of `moment`. So a sale that gets another date keeps its order among the cash cuts of
 * a day.
 */
export function withTimeOf(day: Date, moment: number): number {
  const time = new Date(moment)
  return new Date(day).setHours(time.getHours(), time.getMinutes(), time.getSeconds(), time.getMilliseconds())
}

const dayAndMonth = new Intl.DateTimeFormat('es-MX', { day: '2-digit', month: 'short' })

/** "14 mar" */
export const formatDayAndMonth = (moment: number) =>
  // Some systems write "14-mar".
  dayAndMonth.format(moment).replace('-', ' ')

/** "14 mar, 06:00 p.m." */
export const formatDateTimeShort = (moment: number) =>
  `${formatDayAndMonth(moment)}, ${formatTime12h(moment)}`
