import { cleanIsbn, validateIsbn } from './isbnService'

/** The 13 digits of an ISBN, however it is written; nothing for all other codes. */
export function isbn13Of(text: string): string | undefined {
  // Most codes are none, and a price list has thousands.
  if (!/^[\d\s-]{9,16}[\dxX]$/.test(text)) return undefined
  const isbn = cleanIsbn(text)
  if (isbn.length === 13) return /^97[89]/.test(isbn) && validateIsbn(isbn) ? isbn : undefined
  return isbn.length === 10 && validateIsbn(isbn) ? withCheckDigit(`978${isbn.slice(0, 9)}`) : undefined
}

/** The 13 digits of a barcode, ISBN or not, of which 12 are given. */
export function withCheckDigit(digits: string) {
  const sum = [...digits].reduce((sum, digit, place) => sum + Number(digit) * (place % 2 ? 3 : 1), 0)
  return `${digits}${(10 - (sum % 10)) % 10}`
}

/** The ISBN with 10 digits that means the same; only those that begin with 978 have one. */
function isbn10Of(isbn13: string): string | undefined {
  if (!isbn13.startsWith('978')) return undefined
  const digits = isbn13.slice(3, 12)
  const sum = [...digits].reduce((sum, digit, place) => sum + Number(digit) * (10 - place), 0)
  const check = (11 - (sum % 11)) % 11
  return `${digits}${check === 10 ? 'X' : check}`
}

/** The nine digits before the check digit with all the hyphens that they may have: group, publisher and title. */
function hyphenated(digits: string): string[] {
  const forms = [digits]
  for (let group = 1; group < digits.length - 1; group++) {
    for (let publisher = group + 1; publisher < digits.length; publisher++) {
      forms.push([digits.slice(0, group), digits.slice(group, publisher), digits.slice(publisher)].join('-'))
    }
  }
  return forms
}

/** All ways to write an ISBN: with 13 and with 10 digits, with and without hyphens. Nothing for all other codes. */
export function isbnForms(text: string): string[] {
  const long = isbn13Of(text)
  if (!long) return []
  const short = isbn10Of(long)
  const middles = hyphenated(long.slice(3, 12))
  return [
    long,
    ...(short ? [short] : []),
    ...middles.map((middle) => `${long.slice(0, 3)}-${middle}-${long.at(-1)}`),
    `${long.slice(0, 3)}-${long.slice(3)}`,
    ...(short ? middles.map((middle) => `${middle}-${short.at(-1)}`) : []),
  ]
}
