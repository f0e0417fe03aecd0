import { newId } from '../../lib/ids'
import { cloudNow } from '../cloud/cloudTime'

/** The common columns of a new record. Needed for `upsert`, which doesn't fill in the defaults of the columns. */
export const newRecord = (userId: string, now = cloudNow()) => ({
  id: newId(),
  createdAt: now,
  lastModifiedAt: now,
  userId,
  isDeleted: false,
})
