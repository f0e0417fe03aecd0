import { write } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import { DocumentType } from '../../database/tables'
import { createDocument } from '../../ledger/documents/createDocument'
import { portionsOf } from '../portions'
import { fileProducts } from './fileProducts'
import type { ImportPlan } from './importPlan'
import { updateProducts } from './knownProducts'
import { completeParents, createParents, createProducts } from './newProducts'
import type { StockLine } from './stockLines'

/** Saves everything, or nothing when it fails. The warnings are for the user. */
export const importProducts = (plan: ImportPlan, onProgress: (done: number) => void) =>
  write('importProducts', async (tx): Promise<{ successCount: number; warnings: string[] }> => {
    const { ownerId, duplicateMatches, newRows, variantSuggestions } = plan
    const now = cloudNow()
    const files = await fileProducts(tx, plan)
    const groups = variantSuggestions.filter(({ enabled }) => enabled)
    const variants = await createParents(tx, ownerId, groups, files)
    const lines: StockLine[] = []
    const warnings: string[] = []
    let successCount = 0
    onProgress(0)
    for (const [matches, done] of portionsOf(duplicateMatches)) {
      const updated = await updateProducts(tx, plan, matches, files, now)
      lines.push(...updated.lines)
      warnings.push(...updated.warnings)
      successCount += updated.count
      onProgress(done)
    }
    for (const [rows, done] of portionsOf(newRows)) {
      lines.push(...(await createProducts(tx, ownerId, rows, variants, files)))
      successCount += rows.length
      onProgress(duplicateMatches.length + done)
    }
    await completeParents(tx, groups)
    if (lines.length > 0) {
      await createDocument(tx, {
        tipoMovimiento: DocumentType.comprobacion,
        tiendaId: plan.tiendaId,
        comentarios: 'Inventario inicial importado desde Excel',
        lines,
        audit: null,
      })
    }
    return { successCount, warnings }
  })
