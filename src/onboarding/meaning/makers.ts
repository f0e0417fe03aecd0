import { wordsOf } from '../../lib/text'
import type { KnownItem } from './knownItems'
import type { Naming } from './naming'

/** What lists have in place of a brand where there is none: "S/M", "Sin marca", "N/A". */
const NO_BRAND = /^(|sm|smarca|sinmarca|na|noaplica|ningun[ao])$/

/** The words of a brand, author or publisher. */
const wordsOfMaker = (name = '', field: string) => {
  const words = wordsOf(name)
  return field === 'marca' && NO_BRAND.test(words.join('')) ? [] : words
}

/** Whether brand, author and publisher of an article are those of a row, as far as both are known. */
export function compareMakers(
  item: KnownItem,
  row: Pick<Naming, 'marca' | 'autor' | 'editorial'>,
): 'same' | 'other' | 'unknown' {
  const makers = (['marca', 'autor', 'editorial'] as const).map((field) => [
    wordsOfMaker(item[field], field),
    wordsOfMaker(row[field], field),
  ])
  const both = makers.filter((names) => names.every(({ length }) => length > 0))
  if (!both.every(([one, other]) => isSameMaker(one!, other!))) return 'other'
  return both.length ? 'same' : 'unknown'
}

/** "García Márquez, Gabriel" and "G. García Márquez", "Porrúa" and "Editorial Porrúa", "Truper" and "TRUPPER" are the same. */
function isSameMaker(one: readonly string[], other: readonly string[]): boolean {
  const [fewer, more] = one.length > other.length ? [other, one] : [one, other]
  const isShort = (word: string) => more.some((name) => isInitial(word, name) || isInitial(name, word))
  const whole = fewer.filter((word) => more.some((name) => isSameWord(word, name)))
  const isNamed = whole.length > 0 && fewer.every((word) => whole.includes(word) || isShort(word))
  return isNamed || isSameWord(fewer.join(''), more.join(''))
}

const isInitial = (letter: string, word: string) => letter.length === 1 && word.startsWith(letter)

/** Whether two words are one, or differ by a slip in typing: a letter more or less, another one, or two turned round. */
function isSameWord(one: string, other: string): boolean {
  const [short, long] = one.length > other.length ? [other, one] : [one, other]
  if (short === long) return true
  // Short names often differ by one letter.
  if (long.length < 5) return false
  let start = 0
  while (short[start] === long[start]) start++
  const isTurned = short[start] === long[start + 1] && short[start + 1] === long[start]
  return (
    short.slice(start) === long.slice(start + 1) ||
    short.slice(start + 1) === long.slice(start + 1) ||
    (isTurned && short.slice(start + 2) === long.slice(start + 2))
  )
}
