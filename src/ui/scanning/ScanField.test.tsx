import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { TextInput } from 'react-native'
import { WindowScanField } from './ScanField'
import { receiveScans } from './scans'

type Field = ReturnType<typeof TextInput.State.currentlyFocusedInput>
const field = () => ({ isConnected: true }) as Field
const none = null as unknown as Field

beforeEach(() => void jest.useFakeTimers())
afterEach(() => void jest.useRealTimers())

it.each([
  ['hears scans while no field is active', none, none, true],
  ['hears them also while a field of the page below is', field(), undefined, true],
  ['leaves the keyboard to a field that has just got it', none, field(), false],
])('%s', (_, before, after = before, isHearing) => {
  const stop = receiveScans(jest.fn())
  const active = jest.spyOn(TextInput.State, 'currentlyFocusedInput').mockReturnValue(before)
  render(<WindowScanField />)
  const focus = jest.spyOn(screen.UNSAFE_getByType(TextInput).instance, 'focus').mockClear()
  // Phones name the active field a moment after it has become so.
  act(() => jest.advanceTimersByTime(250))
  active.mockReturnValue(after)
  act(() => jest.advanceTimersByTime(1000))
  expect(focus.mock.calls.length > 0).toBe(isHearing)
  stop()
})

it('hears all of a code though a busy phone tells of several characters at once', () => {
  const receive = jest.fn()
  const stop = receiveScans(receive)
  render(<WindowScanField />)
  const hidden = screen.UNSAFE_getByType(TextInput)
  for (const text of ['7', '750105', '7501055363', '7501055363278']) fireEvent.changeText(hidden, text)
  fireEvent(hidden, 'submitEditing')
  expect(receive.mock.calls).toEqual([['7501055363278']])
  stop()
})
