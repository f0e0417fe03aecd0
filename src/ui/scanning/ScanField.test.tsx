import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { TextInput } from 'react-native'
import { SearchField } from '../fields/SearchField'
import { ThemeProvider } from '../look/theme'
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

it('hears each code whole, however late a busy phone tells of it', () => {
  const receive = jest.fn()
  const stop = receiveScans(receive)
  render(
    <>
      <WindowScanField />
      <SearchField value="" onChangeText={jest.fn()} placeholder="Buscar" />
    </>,
    { wrapper: ThemeProvider },
  )
  const [hidden, search] = screen.UNSAFE_getAllByType(TextInput)
  const type = (field: typeof hidden, texts: string[]) => {
    for (const text of texts) {
      fireEvent.changeText(field!, text)
      if (field === hidden) jest.advanceTimersByTime(300)
    }
    fireEvent(field!, 'submitEditing', { nativeEvent: { text: texts.at(-1) } })
  }
  type(hidden, ['7', '750105', '7501055363278'])
  type(hidden, ['7501055363278A-', '7501055363278A-17'])
  type(hidden, ['A', 'A-17'])
  type(search, ['7', '750999', '7509998200414'])
  expect(receive.mock.calls.flat()).toEqual(['7501055363278', 'A-17', 'A-17', '7509998200414'])
  stop()
})
