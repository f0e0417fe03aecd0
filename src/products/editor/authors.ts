import { and, eq, sql } from 'drizzle-orm'
import { db } from '../../database'
import { alive } from '../../database/conditions'
import { productAttributes } from '../../database/tables'
import { textMatch } from '../../database/textMatch'

/** The first authors of the shop's books whose name contains the typing. */
export function queryAuthors(text: string) {
  const { attributeKey, attributeValue } = productAttributes
  return db
    .selectDistinct({ author: sql<string>`trim(${attributeValue})`.as('author') })
    .from(productAttributes)
    .where(
      and(eq(attributeKey, 'autor_editor'), textMatch(text).in(attributeValue), alive(productAttributes)),
    )
    .orderBy(sql`author`)
    .limit(10)
}
