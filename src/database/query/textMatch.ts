import { and, desc, or, type SQL, type SQLWrapper, sql } from 'drizzle-orm'
import { parseSearch, withoutAccents } from '../../lib/text'

const ACCENTED: Record<string, string> = {
  a: 'áàâäãå',
  c: 'ç',
  e: 'éèêë',
  i: 'íìîï',
  n: 'ñ',
  o: 'óòôöõ',
  u: 'úùûü',
  y: 'ýÿ',
}
const LETTERS = new Map(
  [...'abcdefghijklmnopqrstuvwxyz'].map((letter) => {
    const forms = letter + (ACCENTED[letter] ?? '')
    return [letter, `[${forms}${forms.toUpperCase()}]`]
  }),
)

/** The most characters of a search that count: SQLite refuses endless patterns. */
const LONGEST = 100

/** A text as a pattern for "glob". Signs fit any other one: few people know whether it is "X-20", "X 20" or "X/20". */
const toPattern = (text: string) =>
  [...text].map((sign) => LETTERS.get(sign) ?? (/\d/.test(sign) ? sign : '?')).join('')

/** A text as a pattern for "like", in which letters that may have an accent fit any sign. */
const toRough = (text: string) =>
  [...text].map((sign) => (/[a-z\d]/.test(sign) && !ACCENTED[sign] ? sign : '_')).join('')

function contains(column: SQLWrapper, text: string): SQL {
  // "like" is faster than "glob", but knows no accents. It sorts out most of what can't fit.
  const like = sql`${column} like ${`%${toRough(text)}%`}`
  const isEnough = ![...text].some((sign) => ACCENTED[sign])
  return isEnough ? like : sql`(${like} and ${column} glob ${`*${toPattern(text)}*`})`
}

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
    isWholeIn: (column: SQLWrapper): SQL => sql`${column} glob ${`*${toPattern(text)}*`}`,
    /** All words are found in the column, whatever the accents: a short condition to sort by. */
    isRoughlyIn: (column: SQLWrapper): SQL =>
      and(...words.map(({ text }) => sql`${column} like ${`%${toRough(text)}%`}`)) ?? sql`true`,
    startsWith: (column: SQLWrapper): SQL => sql`${column} glob ${`${toPattern(text)}*`}`,
    equals: (column: SQLWrapper): SQL => sql`${column} glob ${toPattern(text)}`,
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
