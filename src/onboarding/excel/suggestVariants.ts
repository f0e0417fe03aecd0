import {
  detectVariantCandidatesFromRows,
  type VariantGroupSuggestion,
} from '../../inventory/variantDetection'
import { groupBy } from '../../lib/groupBy'
import { isIsbn } from '../barcodes'
import { looseName } from '../meaning/itemIndex'
import type { KnownItem } from '../meaning/knownItems'
import { isVariantValue } from '../meaning/statedOptions'
import type { ImportRow } from './file/importRows'

/**
 * Each edition of a book is a product of its own. Those that have a size or colour in a column would lose it in a group that is
 * made of names: "Funda iPhone 11" and "Funda iPhone 12", both red.
 */
const mayBeVariant = (row: ImportRow) =>
  !isIsbn(row) && (!!row.variante || !row.opciones?.some(isVariantValue))

/**
 * Groups new products that look like variants of one. Where the shop has a product of that name, they join its variants if one
 * option tells these apart, and are no group otherwise: two products would have one name.
 */
export async function suggestVariants(
  newRows: readonly ImportRow[],
  items: readonly KnownItem[],
): Promise<VariantGroupSuggestion<ImportRow>[]> {
  const groups = await detectVariantCandidatesFromRows(newRows.filter(mayBeVariant))
  const known = groupBy(items, ({ nombre }) => looseName(nombre))
  return groups.flatMap((group) => {
    const [item, ...others] = known.get(looseName(group.commonBaseName)) ?? []
    if (!item || group.items[0]!.row.variante) return group
    const [option, ...more] = item.options
    return option && !more.length && !others.length
      ? { ...group, parentId: item.id, suggestedAttributeName: option.name }
      : []
  })
}
