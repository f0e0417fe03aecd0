import { getDateRange } from './periods'

it.each([
  ['today', '2026-03-11 00:00', '2026-03-11 23:59'],
  ['week', '2026-03-08 00:00', '2026-03-11 23:59'],
  ['month', '2026-03-01 00:00', '2026-03-11 23:59'],
  ['year', '2026-01-01 00:00', '2026-12-31 23:59'],
] as const)('%s goes from %s to %s', (period, from, to) => {
  const range = getDateRange(period, new Date('2026-03-11 15:30'))
  expect(range).toEqual({ from: +new Date(from), to: +new Date(`${to}:59.999`) })
})

it('has a week of one day on Sundays', () => {
  const sunday = new Date('2026-03-08 09:00')
  expect(getDateRange('week', sunday)).toEqual(getDateRange('today', sunday))
})
