import { fireEvent, render, screen } from '@testing-library/react-native'
import { type ComponentType, createElement, useState } from 'react'
import { ThemeProvider } from '../look/theme'
import { AmountField, NumberField } from './AmountField'
import { PhoneField } from './PhoneField'
import { QuantityField } from './QuantityField'

const field = () => screen.getByLabelText('Campo', { exact: true })
const text = () => field().props.value

/** Renders a field over a state of its own. Gives what that state holds. */
function open<Value>(Field: ComponentType<never>, initial: Value, more: object = {}) {
  let value = initial
  const Form = () => {
    const [state, setState] = useState(initial)
    value = state
    const props = { ...more, label: 'Campo', value: state, onChange: setState, onChangeText: setState }
    return createElement(Field as ComponentType<object>, props)
  }
  render(<Form />, { wrapper: ThemeProvider })
  return () => value
}

it.each([
  ['12.', 12, '12.', '12.00'],
  ['1,250', 1250, '1,250', '1250.00'],
  ['$ 99,5', 99.5, '$ 99,5', '99.50'],
  ['', undefined, '', ''],
  ['1.500,50', Number.NaN, '1.500,50', '1.500,50'],
  ['-20', Number.NaN, '-20', '-20'],
])('reads the amount "%s" as %p and keeps the typing', (typed, amount, shown, left) => {
  const value = open(AmountField, 6499 as number | undefined)
  expect(text()).toBe('6499.00')
  fireEvent(field(), 'focus')
  fireEvent.changeText(field(), typed)
  expect([value(), text()]).toEqual([amount, shown])
  fireEvent(field(), 'blur')
  expect(text()).toBe(left)
  expect(!!screen.queryByText('Por favor ingresa un monto válido.')).toBe(Number.isNaN(amount))
})

it('counts days and pieces in whole numbers only', () => {
  const value = open(NumberField, undefined as number | undefined, { whole: true })
  fireEvent.changeText(field(), '2.5')
  expect(value()).toBeNaN()
  fireEvent.changeText(field(), '30')
  expect(value()).toBe(30)
})

it('takes no more pieces than there are', () => {
  const onExcess = jest.fn()
  const value = open(QuantityField, 1, { max: 2, onExcess })
  const input = () => screen.getByDisplayValue(/^\d*$/)
  fireEvent.changeText(input(), '5')
  expect([value(), input().props.value]).toEqual([2, '2'])
  expect(onExcess).toHaveBeenCalledTimes(1)
})

it('takes a quantity while it is typed, but 0 only once the field is left', () => {
  const value = open(QuantityField, 3)
  const input = () => screen.getByDisplayValue(/^\d*$/)
  fireEvent.changeText(input(), '')
  fireEvent(input(), 'blur')
  expect([value(), input().props.value]).toEqual([3, '3'])
  fireEvent.changeText(input(), '12')
  expect(value()).toBe(12)
  fireEvent.press(screen.getByRole('button', { name: 'Uno más' }))
  expect(input().props.value).toBe('13')
  fireEvent.changeText(input(), '0')
  expect(value()).toBe(13)
  fireEvent(input(), 'blur')
  expect(value()).toBe(0)
})

it('never makes other pieces of a part of one, and gives back what was there', () => {
  const value = open(QuantityField, 3)
  const typeInto = (texts: string[]) => {
    const held = []
    for (const text of texts) {
      fireEvent.changeText(screen.getByDisplayValue(/./), text)
      held.push(value())
    }
    return held
  }
  expect(typeInto(['1', '12', '12.', '12.5'])).toEqual([1, 12, 12, 3])
  fireEvent(screen.getByDisplayValue('12.5'), 'blur')
  screen.getByDisplayValue('3')
  screen.getByText('Solo piezas enteras')
  expect(typeInto(['0', '0.', '0.5', '5x', '1,500'])).toEqual([3, 3, 3, 3, 1500])
  expect(screen.queryByText('Solo piezas enteras')).toBeNull()
})

it('gives the stock of a product back, too', () => {
  const value = open(NumberField, 40 as number | undefined, { pieces: true })
  fireEvent(field(), 'focus')
  fireEvent.changeText(field(), '39.5')
  expect(value()).toBeNaN()
  fireEvent(field(), 'blur')
  expect([value(), text()]).toEqual([40, '40'])
  screen.getByText('Solo piezas enteras')
})

it('takes the prefix off a telephone that was typed, and leaves a stored one alone', () => {
  const value = open(PhoneField, '+52 (33) 1234')
  fireEvent(field(), 'focus')
  fireEvent(field(), 'blur')
  expect(value()).toBe('+52 (33) 1234')
  fireEvent.changeText(field(), '+52 33 1234 5678')
  expect(value()).toBe('523312345678')
  fireEvent(field(), 'blur')
  expect(value()).toBe('3312345678')
})
