import { and, desc, or, type SQL, type SQLWrapper, sql } from 'drizzle-orm'
import { parseSearch, withoutAccents } from '../../lib/text'

/** The accented forms of a letter, as ranges for "glob". */
const ACCENTED: Record<string, string> = {
  a: 'à-å',
  c: 'ç',
  e: 'è-ë',
  i: 'ì-ï',
  n: 'ñ',
  o: 'ò-ö',
  u: 'ù-ü',
  y: 'ýÿ',
}

/** The most characters of a search that count: SQLite refuses endless patterns. */
const LONGEST = 100

/**
 * A text as a pattern for "glob" on texts in small letters. Signs fit any other one: few people know whether it is "X-20",
 * "X 20" or "X/20".
 */
const toPattern = (text: string) =>
  toPlain(text)
    .replaceAll('_', '?')
    .replace(/[a-z]/g, (letter) => {
      const accented = ACCENTED[letter]
      // "lower" leaves accented capitals as they are.
      return accented ? `[${letter}${accented}${accented.toUpperCase()}]` : letter
    })

/** The same for "like", which makes no difference between capitals and small letters, but knows no accents. */
const toPlain = (text: string) => text.replace(/[^a-z\d]/gu, '_')

/** The same with letters that may have an accent fitting any sign, too. */
const toRough = (text: string) =>
  toPlain(text).replace(/[a-z]/g, (letter) => (ACCENTED[letter] ? '_' : letter))

/** The `+` hides the pattern from SQLite, which would plan the query anew for each one. */
const like = (column: SQLWrapper, pattern: string): SQL => sql`${column} like +${pattern}`

/** The condition that a column holds the text, with more before or after it only where there is a "%". */
function fits(column: SQLWrapper, text: string, before: '' | '%', after: '' | '%'): SQL {
  const plain = before + toPlain(text) + after
  const rough = before + toRough(text) + after
  if (plain === rough) return like(column, plain)
  // "glob" is several times slower. So it is left with the few texts that differ in nothing but accents.
  const exact = (before + toPattern(text) + after).replaceAll('%', '*')
  return sql`(${like(column, rough)} and (${like(column, plain)} or lower(${column}) glob +${exact}))`
}

const contains = (column: SQLWrapper, text: string): SQL =>
  // Numbers have neither capitals nor accents, and "instr" is the fastest of all.
  /^\d+$/.test(text) ? sql`instr(${column}, ${text}) > 0` : fits(column, text, '%', '%')

/** The digits of a column with telephone numbers. */
const digitsOf = (column: SQLWrapper): SQL =>
  [...' -().+'].reduce((number, sign) => sql`replace(${number}, ${sql.raw(`'${sign}'`)}, '')`, sql`${column}`)

/**
 * What people type to find something, as conditions of a query. Case, accents, blanks and signs make no difference. It is
 * parted like the search of `findIn`.
 */
export function textMatch(typed: string) {
  const { text, words, phone } = parseSearch(typed.slice(0, LONGEST))
  // The rarest word first, mostly a number or a long one: SQLite looks for the others only where that is found.
  words.sort((a, b) => Number(/\d/.test(b.text)) - Number(/\d/.test(a.text)) || b.text.length - a.text.length)
  return {
    isEmpty: text === '',
    /**
     * Each word is found in one of the columns. Of `phones`, columns with telephone numbers, only the digits are compared.
     * A column that has to be looked up in another table is given as a function, which gets the condition for a word.
     */
    in(columns: (SQLWrapper | WordCondition)[], phones: SQLWrapper[] = []): SQL {
      const found = words.map(({ text, digits }) =>
        or(
          ...columns.map((column) =>
            typeof column === 'function' ? column((other) => contains(other, text)) : contains(column, text),
          ),
          ...(digits ? phones.map((column) => contains(digitsOf(column), digits)) : []),
        ),
      )
      const whole = phone ? phones.map((column) => contains(digitsOf(column), phone)) : []
      return or(and(...found) ?? sql`true`, ...whole)!
    },
    /** The whole text is found in the column. */
    isWholeIn: (column: SQLWrapper): SQL => contains(column, text),
    /** All words are found in the column, whatever the accents: a short condition to sort by. */
    isRoughlyIn: (column: SQLWrapper): SQL =>
      and(...words.map(({ text }) => like(column, `%${toRough(text)}%`))) ?? sql`true`,
    startsWith: (column: SQLWrapper): SQL => fits(column, text, '', '%'),
    equals: (column: SQLWrapper): SQL => fits(column, text, '', ''),
  }
}

type WordCondition = (has: (column: SQLWrapper) => SQL) => SQL

/** Names in the order in which people look for them: capitals and accents make no difference, and ñ follows n. */
export function nameOrder(name: SQLWrapper): SQL {
  const plain = [...'áéíóúüñÁÉÍÓÚÜÑ'].reduce((text, letter) => {
    const bare = withoutAccents(letter)
    // Written out: with parameters in its place no index would be known again.
    return sql`replace(${text}, ${sql.raw(`'${letter}', '${/n/i.test(bare) ? 'n~' : bare}'`)})`
  }, sql`${name}`)
  return sql`lower(${plain})`
}

/**
 * The search for customers, suppliers and stores: a condition on name and telephone number, and an order that begins with
 * the names that hold the whole text. An empty search gives all of them by name.
 */
export function contactSearch(
  { nombre, telefono }: Record<'nombre' | 'telefono', SQLWrapper>,
  typed: string,
) {
  const match = textMatch(typed)
  return match.isEmpty
    ? { where: undefined, order: [nameOrder(nombre)] }
    : {
        where: match.in([nombre], [telefono]),
        order: [desc(match.isWholeIn(nombre)), nameOrder(nombre)],
      }
}
