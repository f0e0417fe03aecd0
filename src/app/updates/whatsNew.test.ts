import { CURRENT_VERSION, changelog, getChangesSinceVersion } from './changelog'
import { useWhatsNewStore } from './useWhatsNewStore'

const isDue = () => useWhatsNewStore.getState().shouldShowWhatsNew()

it('presents a version until it is confirmed, and waits a day when asked to', () => {
  jest.useFakeTimers()
  expect(isDue()).toBe(true)
  useWhatsNewStore.getState().setRemindLater()
  jest.advanceTimersByTime(24 * 3600_000)
  expect(isDue()).toBe(false)
  jest.advanceTimersByTime(1)
  expect(isDue()).toBe(true)
  useWhatsNewStore.getState().markAsSeen()
  expect(isDue()).toBe(false)
  useWhatsNewStore.setState({ lastSeenVersion: '1.9' })
  expect(isDue()).toBe(true)
})

it('tells only what came after the version that was read about last', () => {
  const next = { version: '99.0', date: '2099-10-01', features: [], improvements: [] }
  changelog.unshift(next)
  expect(getChangesSinceVersion(CURRENT_VERSION)).toEqual([next])
  for (const version of [null, '1.0', '99.0']) expect(getChangesSinceVersion(version)).toEqual(changelog)
})
