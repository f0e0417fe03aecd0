import { type SQL, type SQLWrapper, sql } from 'drizzle-orm'
import { withoutAccents } from '../../lib/text'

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

/** Nothing that is looked for is longer, and SQLite refuses endless patterns. */
const LONGEST = 100

/** What people type to find something, as part of a query. Case, accents and outer blanks make no difference. */
export function textMatch(text: string) {
  const signs = [...withoutAccents(text.trim().toLowerCase())].slice(0, LONGEST)
  // Any other sign fits any one: few people know whether it is "X-20", "X 20" or "X/20".
  const exact = signs.map((sign) => LETTERS.get(sign) ?? (/\d/.test(sign) ? sign : '?')).join('')
  // "like" is faster, but knows no accents: it sorts out most of what can't fit.
  const rough = signs.map((sign) => (/[a-z\d]/.test(sign) && !ACCENTED[sign] ? sign : '_')).join('')
  return {
    isEmpty: signs.length === 0,
    in: (column: SQLWrapper): SQL => sql`(${column} like ${`%${rough}%`} and ${column} glob ${`*${exact}*`})`,
    startsWith: (column: SQLWrapper): SQL => sql`${column} glob ${`${exact}*`}`,
    equals: (column: SQLWrapper): SQL => sql`${column} glob ${exact}`,
  }
}

/** Names in the order in which people look for them: capitals and accents make no difference, and ñ follows n. */
export function nameOrder(name: SQLWrapper): SQL {
  const plain = [...'áéíóúüñÁÉÍÓÚÜÑ'].reduce((text, letter) => {
    const bare = withoutAccents(letter)
    // Written out: with parameters in its place no index would be known again.
    return sql`replace(${text}, ${sql.raw(`'${letter}', '${/n/i.test(bare) ? 'n~' : bare}'`)})`
  }, sql`${name}`)
  return sql`lower(${plain})`
}
