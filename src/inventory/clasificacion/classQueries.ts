import { and, asc, eq, inArray, ne, or, type SQLWrapper, sql } from 'drizzle-orm'
import { db, type Reader } from '../../database'
import { alive, ownedBy } from '../../database/query/conditions'
import { CONCEPTOS, categorias, promocionesConfig } from '../../database/tables'
import { type ClassName, classLinks, classTables } from './classes'

export interface ClassRow {
  id: string
  nombre: string
}

/** The categories, subcategories or brands of a business by name. */
export function queryClasses(name: ClassName, ownerId: string) {
  const table = classTables[name]
  return db
    .select({ id: table.id, nombre: table.nombre })
    .from(table)
    .where(and(ownedBy(table, ownerId), name === 'categorias' ? ne(categorias.nombre, CONCEPTOS) : undefined))
    .orderBy(table.nombre)
}

/** The subcategories or brands that are offered under a category, and the one that is chosen already. */
export function queryClassesUnder(
  name: keyof typeof classLinks,
  categoriaId: string,
  chosenId: string | null = null,
) {
  const row = classTables[name]
  const { table, itemId } = classLinks[name]
  const offered = db
    .select({ id: itemId })
    .from(table)
    .where(and(eq(table.categoriaId, categoriaId), alive(table)))
  return db
    .select({ id: row.id, nombre: row.nombre })
    .from(row)
    .where(and(or(inArray(row.id, offered), eq(row.id, chosenId ?? '')), alive(row)))
}

export function queryClass(name: ClassName, id: string) {
  const table = classTables[name]
  return db
    .select({ id: table.id, nombre: table.nombre })
    .from(table)
    .where(and(eq(table.id, id), alive(table)))
}

/** The categories that a subcategory or brand is offered under. */
export function queryCategoriesOf(name: keyof typeof classLinks, id: string, reader: Reader = db) {
  const { table, itemId } = classLinks[name]
  return reader
    .select({ categoriaId: table.categoriaId })
    .from(table)
    .where(and(eq(itemId, id), alive(table)))
}

/** The names of the promotions that are for a category or brand. */
export async function readPromotionsFor(ownerId: string, id: string): Promise<string[]> {
  const names = (column: SQLWrapper) => sql`instr(${column}, ${`"${id}"`})`
  const found = await db
    .select({ name: promocionesConfig.name })
    .from(promocionesConfig)
    .where(
      and(
        ownedBy(promocionesConfig, ownerId),
        or(names(promocionesConfig.condTargetsStr), names(promocionesConfig.rewardTargetsStr)),
      ),
    )
    .orderBy(asc(promocionesConfig.name))
  return found.map(({ name }) => name)
}
