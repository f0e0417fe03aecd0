import { getTableName, gte } from 'drizzle-orm'
import { getCountFromServer, orderBy, query } from 'firebase/firestore'
import { schema } from '../../../database/schema'
import type { Device } from '../device'
import type { Pass } from '../pass'
import { recordsOf } from './pages'
import { isLater } from './pullChanges'

/**
 * The tables in which the cloud has more or fewer records changed since a time than this device. Once an hour this finds
 * what the passes have missed: they look back only a little, and only at tables whose count has changed, while a write may
 * take long to arrive, and older versions of the app don't count.
 */
export async function findTablesToRepeat(pass: Pass, since: number): Promise<string[]> {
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
  // Only the table of promotions lacks that column.
  if (!('lastModifiedAt' in table)) return 0
  return database.db.$count(table, gte(table.lastModifiedAt, since))
}
