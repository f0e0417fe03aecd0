import { eq, getTableColumns } from 'drizzle-orm'
import type { Reader } from '../../database'
import { cortesHistoricos } from '../../database/tables'
import { type ClosedShift, closedShift, toClosedShift } from './cuts'

/** For tests: the closed shift of one cut. */
export async function readClosedShift(reader: Reader, corteId: string): Promise<ClosedShift> {
  const [row] = await reader
    .select({ ...getTableColumns(cortesHistoricos), ...closedShift })
    .from(cortesHistoricos)
    .where(eq(cortesHistoricos.id, corteId))
  return toClosedShift(row!)
}
