import { type Column, getTableColumns, getTableName } from 'drizzle-orm'
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core'
import type { Value } from '../file/driver'

/** The tables as declared; the database file is made to fit them. */
export interface Schema {
  version: number
  tables: SQLiteTable[]
  /** Records that others should see only when their lines are there. */
  documents?: SQLiteTable[]
  /** What somebody may add to a document, by the columns that name it: that keeps one which was deleted elsewhere. */
  additions?: { to: SQLiteTable; columns: SQLiteColumn[] }
  /** What somebody typed, with its moment: the latest holds, whoever sends last. */
  typed?: { at: SQLiteColumn; columns: SQLiteColumn[] }
  /** Values that older versions wrote another way. */
  respelt?: Respelt[]
}

export interface Respelt {
  column: SQLiteColumn
  old: string
  value: string
}

export interface ColumnFacts {
  name: string
  /** Its name in the rows that the app works with. */
  property: string
  type: string
  isBoolean: boolean
  notNull: boolean
  /** What a record gets that lacks the value. */
  fallback: Value
  /** What a new record gets that doesn't name one, like its times. */
  make?: () => unknown
  encode(value: unknown): Value
}

export interface TableFacts {
  name: string
  /** `id` comes first. */
  columns: ColumnFacts[]
  declaration: SQLiteTable
}

export const quote = (name: string) => `"${name}"`
export const literal = (value: Value) =>
  typeof value === 'string' ? `'${value.replaceAll("'", "''")}'` : value

export function describeTable(declaration: SQLiteTable): TableFacts {
  const columns = Object.entries(getTableColumns(declaration)).map(([property, column]) =>
    describeColumn(property, column),
  )
  const byId = (column: ColumnFacts) => (column.name === 'id' ? 0 : 1)
  return {
    name: getTableName(declaration),
    columns: columns.sort((a, b) => byId(a) - byId(b)),
    declaration,
  }
}

function describeColumn(property: string, column: Column): ColumnFacts {
  const type = column.getSQLType()
  const encode = (value: unknown) => (value == null ? null : (column.mapToDriverValue(value) as Value))
  const isPlainDefault = ['string', 'number', 'boolean'].includes(typeof column.default)
  const empty = type === 'text' ? '' : 0
  return {
    name: column.name,
    property,
    type,
    isBoolean: column.dataType === 'boolean',
    notNull: column.notNull,
    fallback: column.notNull ? (isPlainDefault ? encode(column.default) : empty) : null,
    make: column.defaultFn,
    encode,
  }
}
