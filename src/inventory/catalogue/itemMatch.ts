import { inArray, or, sql } from 'drizzle-orm'
import { textMatch } from '../../database/query/textMatch'
import { productAttributes, type productos, type servicios } from '../../database/tables'
import { barcodeForms } from './barcodes'
import { BOOK_KEYS } from './books'

/**
 * The condition by which every search for goods finds products and services. Each word stands in the name, description or
 * code, or in the author and publisher of a book. The name of a variant holds its size.
 */
export function itemMatch(table: typeof productos | typeof servicios, text: string) {
  const { attributeKey, attributeValue, productId, isDeleted } = productAttributes
  const [, ...otherForms] = barcodeForms(text)
  return or(
    textMatch(text).in([
      table.nombre,
      table.codigoBarras,
      table.descripcion,
      (has) => sql`${table.id} in (select ${productId} from ${productAttributes}
        where ${inArray(attributeKey, [...BOOK_KEYS])} and ${isDeleted} = 0 and ${has(attributeValue)})`,
    ]),
    // Or a scanned code that was stored in another form.
    otherForms.length ? inArray(table.codigoBarras, otherForms) : undefined,
  )
}
