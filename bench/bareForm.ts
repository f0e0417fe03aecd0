import { database } from '../src/database'
import { describeTable, quote } from '../src/database/declare/declarations'
import type { Driver } from '../src/database/file/driver'
import { dropTriggers } from '../src/database/file/prepareFile'
import type { TableRows } from './data'

/** Puts the app's database on the file, with all that it takes to note changes. */
export const attach = (driver: Driver) => database.open({ ...driver, close: async () => {} })

/** Leaves tables and indexes only. */
export const detach = dropTriggers

/** The fastest way to bring rows into SQLite. */
export async function insertBare(driver: Driver, tables: TableRows[]) {
  await driver.run('begin immediate')
  for (const [table, rows] of tables) {
    const { name, columns } = describeTable(table)
    const values = rows.map((row) => columns.map(({ property, encode }) => encode(row[property])))
    const sql = `insert into ${quote(name)} (${columns.map((column) => quote(column.name)).join(', ')})
      select ${columns.map((_, index) => `value->>${index}`).join(', ')} from json_each(?)`
    for (let start = 0; start < values.length; start += 5000) {
      await driver.run(sql, [JSON.stringify(values.slice(start, start + 5000))])
    }
  }
  await driver.run('commit')
}
