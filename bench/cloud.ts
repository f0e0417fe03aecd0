import { getTableName } from 'drizzle-orm'
import type { Value } from '../cloud/values'
import { describeTable } from '../src/database/declare/declarations'
import { createShop, type TableRows } from './data'

const DOCUMENTS = 'projects/demo-quimbo/databases/(default)/documents'

export const fillCloud = (url: string, owner: string) => putIntoCloud(url, createShop(owner))

/** Puts records into the cloud, as if the owner's other devices had sent them long ago. */
export async function putIntoCloud(url: string, tables: TableRows[]) {
  for (const [table, rows] of tables) {
    const { columns } = describeTable(table)
    const toFields = (row: Record<string, unknown>) =>
      Object.fromEntries(columns.map(({ name, property }) => [name, toValue(name, row[property])]))
    for (let start = 0; start < rows.length; start += 5000) {
      const writes = rows.slice(start, start + 5000).map((row) => ({
        update: { name: `${DOCUMENTS}/${getTableName(table)}/${row.id}`, fields: toFields(row) },
      }))
      const answer = await fetch(`${url}/v1/${DOCUMENTS}:commit`, {
        method: 'POST',
        headers: { Authorization: 'Bearer owner' },
        body: JSON.stringify({ writes }),
      })
      if (!answer.ok) throw new Error(await answer.text())
    }
  }
}

function toValue(name: string, value: unknown): Value {
  if (name === 'created_at' || name === 'last_modified_at') {
    return { timestampValue: new Date(Number(value)).toISOString() }
  }
  if (typeof value === 'string') return { stringValue: value }
  if (typeof value === 'number') return { doubleValue: value }
  return typeof value === 'boolean' ? { booleanValue: value } : { nullValue: null }
}
