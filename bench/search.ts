import { queryCatalogue } from '../src/inventory/catalogue/queryCatalogue'
import { compareRead, type Measurement } from './compare'
import { STORES } from './data'

/** The least that a search for `%text%` takes. */
export const PLAIN_SEARCH = `select * from productos where is_deleted = 0
  and (nombre like ?1 or descripcion like ?1 or codigo_barras like ?1) order by length(nombre), nombre limit 15`

const searchFor = (text: string) =>
  compareRead(
    `Search "${text}" among 20,000 products`,
    () => queryCatalogue({ text, tiendaId: STORES[0]!, services: true, limit: 15 }),
    PLAIN_SEARCH,
    [`%${text}%`],
  )

export const search: Measurement[] = [searchFor('modelo 12'), searchFor('0000123')]
