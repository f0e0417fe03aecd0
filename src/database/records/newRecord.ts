import { newId } from '../../lib/ids'
import { cloudNow } from '../cloud/cloudTime'

/** What every new record begins with. `upsert` writes rows as they are, without the defaults of the columns. */
export const newRecord = (userId: string, now = cloudNow()) => ({
  id: newId(),
  createdAt: now,
  lastModifiedAt: now,
  userId,
  isDeleted: false,
})
