import { sql } from 'drizzle-orm'
import { subSelect } from '../../database/query/subSelect'
import { marcas, productos } from '../../database/tables'

/** The attributes by which people know a book: author and publisher. */
export const BOOK_KEYS = ['autor_editor', 'editorial'] as const

/** SQL for a book's author and publisher, which tell two editions apart: "Juan Rulfo · RM". Null for other products. */
export const authorAndPublisher = subSelect<string | null>`select group_concat(value, ' · ') from (
  select trim(attribute_value) as value, min(id) from product_attributes
  where product_id = ${productos.id} and attribute_key in (${BOOK_KEYS[0]}, ${BOOK_KEYS[1]})
    and is_deleted = 0 and trim(attribute_value) <> ''
  group by attribute_key order by attribute_key)`

/**
 * SQL for what stands beside a product's name in lists, for queries that join `marcas`: its brand, else the author and publisher
 * of a book.
 */
export const brandOrAuthor = sql<string | null>`ifnull(${marcas.nombre}, ${authorAndPublisher})`
