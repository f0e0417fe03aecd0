import { and, eq, sql } from 'drizzle-orm'
import { db } from '../../database'
import { alive } from '../../database/conditions'
import { productAttributes } from '../../database/tables'
import { textMatch } from '../../database/textMatch'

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
        textMatch(text).in(attributeValue),
        sql`${author} <> ''`,
        alive(productAttributes),
      ),
    )
    .orderBy(sql`author`)
}
