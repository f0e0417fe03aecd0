import { formatDate, formatDateTime, formatTime12h, getTimeAgo, isoDay, withTimeOf } from './dates'

const minute = 60_000
const hour = 60 * minute

it.each([
  [-minute, 'Hace 0 min'],
  [minute - 1, 'Hace 0 min'],
  [59 * minute, 'Hace 59 min'],
  [hour, 'Hace 1 h'],
  [24 * hour - 1, 'Hace 23 h'],
  [47 * hour, 'Hace 1 d'],
])('calls %p ms ago "%s"', (elapsed, text) => {
  expect(getTimeAgo(1_000_000_000 - elapsed, 1_000_000_000)).toBe(text)
})

it('writes dates the way a Mexican shop does', () => {
  const moment = new Date(2026, 2, 14, 9, 5).getTime()
  expect(formatDate(moment)).toBe('14 mar 2026')
  expect(formatDateTime(moment)).toBe('14/03/2026 09:05')
  // Also in the evening, when it is tomorrow in Greenwich.
  expect(isoDay(moment + 14 * hour)).toBe('2026-03-14')
  expect(formatTime12h(moment + 9 * hour)).toMatch(/^06:05\sp\.\s?m\.$/)
})

it('keeps the time of day on another day', () => {
  const sale = new Date(2026, 2, 14, 9, 5, 7, 8)
  const picked = new Date(2026, 1, 28, 23, 59, 59)
  expect(withTimeOf(picked, sale.getTime())).toBe(new Date(2026, 1, 28, 9, 5, 7, 8).getTime())
})
