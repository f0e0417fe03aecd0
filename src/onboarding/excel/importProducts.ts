import { write } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import { groupBy } from '../../lib/groupBy'
import { portionsOf } from '../portions'
import { saveImportedStock } from '../saveImportedStock'
import { fileProducts } from './fileProducts'
import type { ImportPlan } from './importPlan'
import { updateProducts, updateServices } from './knownProducts'
import { completeParents, createParents, createProducts } from './newProducts'
import type { StockLine } from './stockLines'

/** What the user reads after an import. */
export interface ImportResult {
  successCount: number
  /** What was left out, and why. */
  warnings: string[]
  /** The rows that have another code than their product, which keeps its own. */
  keptCodes: string[]
}

/** Saves everything, or nothing when it fails. */
export const importProducts = (plan: ImportPlan, onProgress: (done: number) => void) =>
  write('importProducts', async (tx): Promise<ImportResult> => {
    const { ownerId, duplicateMatches, newRows, variantSuggestions } = plan
    const now = cloudNow()
    const files = await fileProducts(tx, plan)
    const groups = variantSuggestions.filter(({ enabled }) => enabled)
    const variants = await createParents(tx, ownerId, groups, files)
    const lines: StockLine[] = []
    const warnings: string[] = []
    const keptCodes: string[] = []
    let successCount = 0
    onProgress(0)
    for (const [matches, done] of portionsOf(duplicateMatches)) {
      const byKind = groupBy(matches, ({ matchedProduct }) => matchedProduct.isService)
      for (const updated of [
        await updateProducts(tx, plan, byKind.get(false) ?? [], files, now),
        await updateServices(tx, plan, byKind.get(true) ?? [], files),
      ]) {
        lines.push(...updated.lines)
        warnings.push(...updated.warnings)
        keptCodes.push(...updated.keptCodes)
        successCount += updated.count
      }
      onProgress(done)
    }
    for (const [rows, done] of portionsOf(newRows)) {
      const created = await createProducts(tx, ownerId, rows, variants, files)
      lines.push(...created.lines)
      warnings.push(...created.warnings)
      successCount += rows.length
      onProgress(duplicateMatches.length + done)
    }
    await completeParents(tx, variants)
    if (lines.length > 0) {
      await saveImportedStock(tx, {
        ownerId,
        source: 'lista',
        tiendaId: plan.tiendaId,
        comentarios: 'Inventario inicial importado desde Excel',
        lines,
      })
    }
    return { successCount, warnings, keptCodes }
  })
