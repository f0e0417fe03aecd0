import { newId } from '../lib/ids'

/** What every new record begins with. `upsert` writes rows as they are, without the defaults of the columns. */
export const newRecord = (userId: string, now = Date.now()) => ({
  id: newId(),
  createdAt: now,
  lastModifiedAt: now,
  userId,
  isDeleted: false,
})
