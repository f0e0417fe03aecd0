import { queryCatalogue } from '../src/inventory/catalogue/queryCatalogue'
import { compareRead, type Measurement } from './compare'
import { STORES } from './data'

/** The least that a search for the words of a text takes: SQL and its parameters. The last word is the rarest. */
export function plainSearch(text: string): [sql: string, params: string[]] {
  const words = text.split(' ').reverse()
  const found = words.map(
    (_, index) =>
      `(nombre like ?${index + 1} or descripcion like ?${index + 1} or codigo_barras like ?${index + 1})`,
  )
  return [
    `select * from productos where ${found.join(' and ')} and is_deleted = 0
     order by length(nombre), nombre limit 15`,
    words.map((word) => `%${word}%`),
  ]
}

const searchFor = (text: string) =>
  compareRead(
    `Search "${text}" among 20,000 products`,
    () => queryCatalogue({ text, tiendaId: STORES[0]!, services: true, limit: 15 }),
    ...plainSearch(text),
  )

export const search: Measurement[] = [searchFor('modelo 12'), searchFor('0000123')]
