import { eq } from 'drizzle-orm'
import { dataSet } from '../../../database/cloud/dataSet'
import type { Device } from '../device'
import { resetError } from '../run/turns'

/** The row that says whose records the device holds, and how far it has read the cloud. Missing after a reset. */
export async function readDataSet({ database }: Device) {
  const [held] = await database.db.select().from(dataSet)
  return held
}

export async function updateDataSet(
  { database }: Device,
  ownerId: string,
  values: Partial<typeof dataSet.$inferInsert>,
) {
  const changed = await database.write('updateDataSet', (tx) =>
    tx.update(dataSet).set(values).where(eq(dataSet.ownerId, ownerId)).returning(),
  )
  if (!changed.length) throw resetError()
}
