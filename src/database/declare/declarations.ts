import { type Column, getTableColumns, getTableName } from 'drizzle-orm'
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core'
import type { Value } from '../file/driver'

/** The tables as declared; the database file is made to fit them. */
export interface Schema {
  version: number
  tables: SQLiteTable[]
  /**
   * Tables whose records are sent after the lines that were saved with them, so that no device shows half a document.
   */
  documents?: SQLiteTable[]
  /**
   * The documents, and the columns of other tables that name one: its lines and payments. A document that was deleted
   * on one device is restored when another device has added something to it meanwhile.
   */
  additions?: { to: SQLiteTable; columns: SQLiteColumn[] }
  /**
   * What the documents of a table say has changed hands, besides their lines and payments, and the columns that tell it. A
   * document that was deleted on one device is restored when another device has changed that meanwhile.
   */
  handovers?: { columns: SQLiteColumn[]; of(document: object): object }
  /**
   * The state of an order, its value once the goods are there, and the columns that hold when they came. Of two devices that
   * say so the earlier moment stays.
   */
  arrivals?: { state: SQLiteColumn; arrived: string; moments: SQLiteColumn[] }
  /**
   * Columns with JSON lists. What two devices have added to one is joined. `kind` is the column that says what such a list
   * names; without names it means all of that kind.
   */
  lists?: { column: SQLiteColumn; kind?: SQLiteColumn }[]
  /**
   * Columns of which the value that was typed last stands, whichever device sends last, and the column of the same table that
   * holds the time of the typing.
   */
  latestByColumn?: { at: SQLiteColumn; columns: SQLiteColumn[] }
  /**
   * More such columns. No column holds the time of their typing: the outbox and the cloud note it, see `latestValues.ts`.
   */
  latestByOutbox?: SQLiteColumn[]
  /** Columns with the time of something that happens once: where two devices have done it, the earlier one stays. */
  earliest?: SQLiteColumn[]
  /** Values that older versions of the app spelled differently; they are replaced. */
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
  /** Whether it holds a time, in ms. The name tells, so call a new one "fecha_…" or "…_at". */
  isTime: boolean
  /** Whether it holds the id of a record. The name tells, so call a new one "…_id". */
  isId: boolean
  notNull: boolean
  isKey: boolean
  /** The value of records that have none: the column's default, or an empty text or 0 where it may not be null. */
  fallback: Value
  /** Makes the value of a new record that has none, like its id and times. */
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
    isTime: /(^|_)fecha(_|$)|_(at|date|en)$/.test(column.name),
    // Another app has given the ids in `legacy_id`, and `cajero_id` holds a name.
    isId: /(^|_)id$/.test(column.name) && !['legacy_id', 'cajero_id'].includes(column.name),
    notNull: column.notNull,
    isKey: column.primary,
    fallback: column.notNull ? (isPlainDefault ? encode(column.default) : empty) : null,
    make: column.defaultFn,
    encode,
  }
}
