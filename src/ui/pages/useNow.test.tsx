import { act, renderHook } from '@testing-library/react-native'
import { startOfDay } from '../../lib/dates'
import { useNow } from './useNow'

it('notices another day without being asked, and nothing before', () => {
  jest.useFakeTimers({ now: new Date(2026, 5, 1, 23, 50) })
  let drawn = 0
  const { result } = renderHook(() => {
    drawn++
    return useNow(startOfDay)
  })
  act(() => jest.advanceTimersByTime(9 * 60_000))
  expect([drawn, result.current]).toEqual([1, new Date(2026, 5, 1).getTime()])
  act(() => jest.advanceTimersByTime(61_000))
  expect([drawn, result.current]).toEqual([2, new Date(2026, 5, 2).getTime()])
  jest.useRealTimers()
})
