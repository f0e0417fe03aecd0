import type { GestureResponderEvent } from 'react-native'
import { isLateTap, viewHasChanged } from './doubleTap'

const tap = (more: object, pageY = 690) =>
  isLateTap({ nativeEvent: { pageX: 180, pageY, ...more } } as unknown as GestureResponderEvent)

it.each<[string, object, number, number, boolean]>([
  ['a finger at once', {}, 200, 690, true],
  [
    'a finger at once in a browser that counts two single taps',
    { detail: 1, pointerType: 'touch' },
    200,
    690,
    true,
  ],
  ['a finger that has seen the new view', { detail: 1, pointerType: 'touch' }, 400, 690, false],
  ['a finger elsewhere', {}, 200, 300, false],
  ['a double click', { detail: 2, pointerType: 'mouse' }, 400, 690, true],
  ['a click of its own', { detail: 1, pointerType: 'mouse' }, 200, 690, false],
])('knows whether %s was meant for the view before', (_, more, milliseconds, pageY, isLate) => {
  jest.useFakeTimers({ now: 1_000_000 })
  tap({})
  viewHasChanged()
  jest.advanceTimersByTime(milliseconds)
  expect(tap(more, pageY)).toBe(isLate)
})
