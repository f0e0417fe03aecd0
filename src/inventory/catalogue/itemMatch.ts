import { inArray, or, type SQL, type SQLWrapper, sql } from 'drizzle-orm'
import { textMatch } from '../../database/query/textMatch'
import { productAttributes, productos, servicios } from '../../database/tables'
import { barcodeForms } from './barcodes'
import { BOOK_KEYS } from './books'

const { attributeKey, attributeValue, productId, isDeleted } = productAttributes

/** The condition that a word stands in the author or publisher of a product; `has` makes it for one column. */
const ofBook = (
  has: (column: SQLWrapper) => SQL,
) => sql`${productos.id} in (select ${productId} from ${productAttributes}
  where ${inArray(attributeKey, [...BOOK_KEYS])} and ${isDeleted} = 0 and ${has(attributeValue)})`

/**
 * The condition by which every search for goods finds products and services. Each word stands in the name, description or
 * code, or in the author and publisher of a book. The name of a variant holds its size.
 */
export function itemMatch(table: typeof productos | typeof servicios, text: string) {
  const [, ...otherForms] = barcodeForms(text)
  return or(
    textMatch(text).in([
      table.nombre,
      table.codigoBarras,
      table.descripcion,
      ...(table === servicios ? [] : [ofBook]),
    ]),
    // Or a scanned code that was stored in another form.
    otherForms.length ? inArray(table.codigoBarras, otherForms) : undefined,
  )
}
