import { and, asc, eq, inArray, or, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/sqlite-core'
import { db } from '../../database'
import { alive } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import { kitItems, productos, variantSummary } from '../../database/tables'
import { confirm } from '../../ui'
import type { Attributes } from '../variants/variantValues'

const part = alias(productos, 'part')

/** The names of the kits that hold one of these products, or one of their variants. */
async function readKitsOf(ids: readonly string[]): Promise<string[]> {
  const given = sql`(${selectIds([...ids])})`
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
  return kits.length ? `${question}\n\n${describe(kits, ids.length > 1)}` : question
}

/**
 * Whether variants may be deleted that go together with an option value. Asks the user, but only if they are part of a kit:
 * for all others, to take the value away was clear enough.
 */
export async function confirmRemovalFromKits(variants: readonly Variant[]): Promise<boolean> {
  const kits = await readKitsOf(variants.map(({ id }) => id))
  if (!kits.length) return true
  const areMany = variants.length > 1
  const what = areMany
    ? `Se eliminarán ${variants.length} variantes.`
    : `Se eliminará "${variantSummary(variants[0]!.attributes)}".`
  return confirm('Eliminar Variantes', `${what}\n\n${describe(kits, areMany)}`, {
    action: 'Eliminar',
    harmful: true,
  })
}

interface Variant {
  id: string
  attributes: Attributes
}

function describe(kits: readonly string[], areMany: boolean) {
  const named = kits.map((nombre) => `"${nombre}"`).join(', ')
  const [of, sold] =
    kits.length > 1 ? ['de los kits', 'se seguirán vendiendo'] : ['del kit', 'se seguirá vendiendo']
  const [part, them] = areMany ? ['Forman', 'ellos'] : ['Forma', 'él']
  return `${part} parte ${of} ${named}, que ${sold} con ${them}. Cambia antes su contenido.`
}
