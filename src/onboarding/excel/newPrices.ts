import { db } from '../../database'
import { toCents } from '../../lib/money'
import type { DuplicateMatch } from './duplicates'
import { positive } from './file/importRows'
import { readManyPrices } from './knownProducts'

/** The articles with the prices of sale that their file gives them, so that people see these before anything is saved. */
export async function readNewPrices(matches: readonly DuplicateMatch[]): Promise<DuplicateMatch[]> {
  const ids = matches.map(({ matchedProduct }) => matchedProduct.id)
  const manyPrices = await readManyPrices(db, ids, ids)
  return matches.map((match) => {
    const { id, precioPublico } = match.matchedProduct
    const price = positive(match.row.precioPublico)
    const isKept = !price || toCents(price) === toCents(precioPublico) || manyPrices.has(id)
    return isKept ? match : { ...match, newPrice: price }
  })
}
