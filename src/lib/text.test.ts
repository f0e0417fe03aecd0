import { findIn } from './text'

const people = [
  ['Rosa', '442 555 0134 (casa)'],
  ['Ángel 3', '+52 1 33 1234 5678'],
  ['Olga', null],
]

it.each([
  ['angel', ['Ángel 3']],
  ['4425550134', ['Rosa']],
  ['442-555 01', ['Rosa']],
  ['+52 442 555 0134', ['Rosa']],
  ['33 1234 5678', ['Ángel 3']],
  ['3', ['Rosa', 'Ángel 3']],
  ['55 13 04', []],
  ['casa rosa 0134', ['Rosa']],
  ['3 angel', ['Ángel 3']],
  ['ángel olga', []],
  ['  ', ['Rosa', 'Ángel 3', 'Olga']],
])('finds by "%s": %j', (typed, found) => {
  expect(findIn(people, typed, (texts) => texts).map(([nombre]) => nombre)).toEqual(found)
})

it('lists first what holds the whole text', () => {
  const names = ['Juan Carlos Ramírez', 'Ramírez, Juan', 'Don Juan Ramirez']
  expect(findIn(names, 'juan ramirez', (name) => [name])).toEqual([names[2], names[0], names[1]])
})
