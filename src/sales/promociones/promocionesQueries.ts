import { and, asc, eq } from 'drizzle-orm'
import { db, useLive } from '../../database'
import { ownedBy, sameEverywhere } from '../../database/conditions'
import { promocionesConfig } from '../../database/tables'
import { useDatabaseSelectionStore } from '../../session/business/useDatabaseSelectionStore'

/** The promotions that the open business offers at the counter, whoever made them. */
export function useOfferedPromotions() {
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId)
  return useLive(
    db
      .select()
      .from(promocionesConfig)
      .where(and(ownedBy(promocionesConfig, ownerId ?? ''), eq(promocionesConfig.isActive, true)))
      .orderBy(asc(promocionesConfig.name), sameEverywhere(promocionesConfig)),
  )
}
