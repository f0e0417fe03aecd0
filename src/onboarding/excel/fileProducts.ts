import type { Tx } from '../../database'
import type { ClassName } from '../../inventory/clasificacion/classes'
import { findOrCreatePlaces } from '../../inventory/ubicaciones/findOrCreatePlaces'
import { normalizeString, searchable } from '../../lib/text'
import { findOrCreate } from '../findOrCreate'
import type { ImportRow } from './file/importRows'
import type { ImportPlan } from './importPlan'
import type { NameGroup } from './nameGroups'
import { readNewIds } from './newIds'
import { quantityOf } from './stockLines'

/** The category, subcategory and brand of a product, as far as its row has them. */
export interface Filing {
  categoriaId?: string
  tipoArticuloId?: string
  marcaId?: string
}

/**
 * Finds or creates all categories, subcategories, brands and locations of a file. The result tells those of each row, and the
 * id of its product where that is new.
 */
export async function fileProducts(tx: Tx, plan: ImportPlan) {
  const { ownerId, categoryGroups, subcategoryGroups, duplicateMatches, newRows } = plan
  const rows = [...duplicateMatches.map(({ row }) => row), ...newRows]

  const idsOf = async (name: ClassName, groups: readonly NameGroup[]) => {
    const names = groups.map((group) => group.canonicalName)
    const ids = await findOrCreate(tx, name, ownerId, names)
    return new Map(
      groups.map(({ variations, canonicalName }) => [
        searchable(variations[0]!),
        ids.get(normalizeString(canonicalName)),
      ]),
    )
  }
  const categoriaIds = await idsOf('categorias', categoryGroups)
  const tipoArticuloIds = await idsOf('tipos', subcategoryGroups)
  const brands = rows.map((row) => row.marca)
  const marcaIds = await findOrCreate(tx, 'marcas', ownerId, brands)

  const placeIds = await findOrCreatePlaces(
    tx,
    plan,
    rows.flatMap((row) => row.ubicaciones),
  )
  const newIds = await readNewIds(tx, ownerId, newRows)

  return {
    /** Whether somebody has counted: a column of zeros alone is one that nobody has filled in. */
    hasCounts: rows.some((row) => quantityOf(row)),
    newIdOf: (row: ImportRow) => newIds.get(row)!,
    filingOf: (row: ImportRow): Filing => ({
      categoriaId: categoriaIds.get(searchable(row.categoria)),
      tipoArticuloId: tipoArticuloIds.get(searchable(row.subcategoria)),
      marcaId: marcaIds.get(normalizeString(row.marca)),
    }),
    placesOf: (row: ImportRow) => [...new Set(row.ubicaciones.flatMap((path) => placeIds.get(path) ?? []))],
  }
}
export type Files = Awaited<ReturnType<typeof fileProducts>>
