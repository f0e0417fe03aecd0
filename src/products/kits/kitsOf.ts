import { and, asc, eq, inArray, or, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import { db } from '../../database'
import { alive } from '../../database/conditions'
import { listed } from '../../database/stockRule'
import { kitItems, productos } from '../../database/tables'

const part = alias(productos, 'part')

/** The names of the kits that hold one of these products, or one of their variants. */
async function readKitsOf(ids: readonly string[]): Promise<string[]> {
  const given = sql`(${listed([...ids])})`
  const kits = await db
    .selectDistinct({ id: productos.id, nombre: productos.nombre })
    .from(kitItems)
    .innerJoin(part, eq(part.id, kitItems.productoId))
    .innerJoin(productos, eq(productos.id, kitItems.kitId))
    .where(and(or(inArray(part.id, given), inArray(part.parentId, given)), alive(kitItems), alive(productos)))
    .orderBy(asc(productos.nombre))
  return kits.map(({ nombre }) => nombre)
}

/** A question before something is deleted, with the kits that would go on being sold with it. */
export async function askWithKits(question: string, ids: readonly string[]): Promise<string> {
  const kits = await readKitsOf(ids)
  if (!kits.length) return question
  const named = kits.map((nombre) => `"${nombre}"`).join(', ')
  return `${question}\n\nForma parte ${kits.length > 1 ? 'de los kits' : 'del kit'} ${named}, que ${
    kits.length > 1 ? 'se seguirán vendiendo' : 'se seguirá vendiendo'
  } con él. Cambia antes su contenido.`
}
