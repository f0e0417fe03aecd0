import { and, eq, sql } from 'drizzle-orm'
import { db } from '../../database'
import { alive } from '../../database/query/conditions'
import { textMatch } from '../../database/query/textMatch'
import { productAttributes } from '../../database/tables'

/** The authors of the shop's books, or those whose name contains the typing. */
export function queryAuthors(text = '') {
  const { attributeKey, attributeValue } = productAttributes
  const author = sql<string>`trim(${attributeValue})`
  return db
    .selectDistinct({ author: author.as('author') })
    .from(productAttributes)
    .where(
      and(
        eq(attributeKey, 'autor_editor'),
        textMatch(text).in([attributeValue]),
        sql`${author} <> ''`,
        alive(productAttributes),
      ),
    )
    .orderBy(sql`author`)
}
