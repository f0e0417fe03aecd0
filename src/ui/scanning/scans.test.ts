import { TypedRun } from './scans'

/** Types a text with so many ms between its characters, and then Enter. */
function enter(text: string, pauses: number | number[], isAny = false) {
  const run = new TypedRun()
  let at = 1000
  for (const [index, character] of [...text].entries()) {
    run.add(character, at)
    at += typeof pauses === 'number' ? pauses : (pauses[index] ?? 5)
  }
  return run.end(at, isAny)
}

it.each([
  ['a barcode', '7501055363278', 5, false, '7501055363278'],
  ['one of which a character was late', '7501055363278', [5, 5, 150], false, '7501055363278'],
  ['one that follows a number', '57501055363278', [400], false, '7501055363278'],
  ['a telephone number that somebody types', '4425550134', 90, false, undefined],
  ['a key that is held down', '00000000', 30, false, undefined],
  ['a short code in a field for numbers', 'A-17', 5, false, undefined],
  ['a short code in a search', 'A-17', 5, true, 'A-17'],
  ['a name that somebody searches', 'taza', 90, true, undefined],
])('tells what a scanner types: %s', (_, text, pauses, isAny, code) => {
  expect(enter(text, pauses, isAny)).toBe(code)
})
