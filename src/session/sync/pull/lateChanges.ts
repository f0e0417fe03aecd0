import { getTableName, gte } from 'drizzle-orm'
import { getCountFromServer, orderBy, query } from 'firebase/firestore'
import { schema } from '../../../database/schema'
import type { Device } from '../device'
import type { Pass } from '../pass'
import { recordsOf } from './pages'
import { isLater } from './pullChanges'

/**
 * Each pass looks back only a little, and asks only for tables that were counted up. Now and then a write takes longer to
 * arrive, or an older version doesn't count it: so once an hour the tables are compared, which costs next to nothing. Gives
 * those in which the cloud has more or less that was changed since then.
 */
export async function findLate(pass: Pass, since: number): Promise<string[]> {
  const { device, wait } = pass
  const isLate = await Promise.all(
    device.tables.map(async (table) => {
      const changed = query(recordsOf(pass, table), isLater(since), orderBy('last_modified_at'))
      const inCloud = await wait(getCountFromServer(changed))
      return inCloud.data().count !== (await countHere(device, table, since))
    }),
  )
  return device.tables.filter((_, index) => isLate[index])
}

async function countHere({ database }: Device, name: string, since: number): Promise<number> {
  const table = schema.tables.find((other) => getTableName(other) === name)!
  // Promotions don't keep that time.
  if (!('lastModifiedAt' in table)) return 0
  return database.db.$count(table, gte(table.lastModifiedAt, since))
}
