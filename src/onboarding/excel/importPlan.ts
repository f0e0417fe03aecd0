import type { VariantGroupSuggestion } from '../../inventory/variantDetection'
import type { DuplicateMatch } from './duplicates'
import type { ImportRow } from './file/importRows'
import type { NameGroup } from './nameGroups'
import type { StockAction } from './stockLines'

/** Whether products of the shop get the prices and descriptions of the file, or keep theirs. */
export type InfoAction = 'update' | 'keep'

/** What a file holds, compared with the catalogue, and what the user decided about it. */
export interface ImportPlan {
  ownerId: string
  /** The locations and the stock are those of this store. */
  tiendaId: string
  categoryGroups: readonly NameGroup[]
  subcategoryGroups: readonly NameGroup[]
  duplicateMatches: readonly DuplicateMatch[]
  infoAction: InfoAction
  stockAction: StockAction
  /** One for each new product. */
  newRows: readonly ImportRow[]
  variantSuggestions: readonly VariantGroupSuggestion<ImportRow>[]
}
