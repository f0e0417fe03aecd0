import type { Document } from './documents'
import { CloudError, invalid } from './errors'
import { pathOf } from './names'
import {
  compareText,
  compareValues,
  getField,
  normalize,
  numberOf,
  parseFieldPath,
  rankOf,
  sameValue,
  type Value,
} from './values'

export type Field = string[]
export type Filter = { field: Field; op: string; value: Value }
export type Order = { field: Field; descending: boolean }
/** A place in the order: values of its first fields, and whether it lies before or behind documents with them. */
type Cursor = { values: Value[]; before: boolean }
export type Query = {
  collection: string
  filters: Filter[]
  order: Order[]
  start?: Cursor
  end?: Cursor
  limit: number
}

type FieldReference = { fieldPath: string }
type WireFilter = {
  compositeFilter?: { op: string; filters: WireFilter[] }
  fieldFilter?: { field: FieldReference; op: string; value: Value }
  unaryFilter?: { field: FieldReference; op: string }
}
type WireCursor = { values?: Value[]; before?: boolean }
export type StructuredQuery = {
  from: { collectionId: string; allDescendants?: boolean }[]
  where?: WireFilter
  orderBy?: { field: FieldReference; direction?: string }[]
  limit?: number | { value: number }
  startAt?: WireCursor
  endAt?: WireCursor
}

const NAME = '__name__'
const INEQUALITIES = [
  'LESS_THAN',
  'LESS_THAN_OR_EQUAL',
  'GREATER_THAN',
  'GREATER_THAN_OR_EQUAL',
  'NOT_EQUAL',
  'NOT_IN',
  'IS_NOT_NULL',
  'IS_NOT_NAN',
]

export const isName = (field: Field) => field[0] === NAME
export const isInequality = ({ op }: Filter) => INEQUALITIES.includes(op)

export function parseQuery(parent: string, query: StructuredQuery): Query {
  const [from, ...others] = query.from
  if (!from || others.length > 0 || from.allDescendants) {
    throw new CloudError('UNIMPLEMENTED', 'The local cloud queries one collection at a time.')
  }
  const parentPath = pathOf(parent)
  const order = (query.orderBy ?? []).map(({ field, direction }) => ({
    field: parseField(field),
    descending: direction === 'DESCENDING',
  }))
  if (!order.some(({ field }) => isName(field))) {
    order.push({ field: [NAME], descending: order.at(-1)?.descending ?? false })
  }
  return {
    collection: parentPath ? `${parentPath}/${from.collectionId}` : from.collectionId,
    filters: query.where ? parseFilter(query.where) : [],
    order,
    start: query.startAt && parseCursor(query.startAt, order),
    end: query.endAt && parseCursor(query.endAt, order),
    limit: (typeof query.limit === 'object' ? query.limit.value : query.limit) ?? Number.POSITIVE_INFINITY,
  }
}

function parseFilter({ compositeFilter, fieldFilter, unaryFilter }: WireFilter): Filter[] {
  if (compositeFilter) {
    if (compositeFilter.op !== 'AND') throw new CloudError('UNIMPLEMENTED', 'The local cloud knows no "or".')
    return compositeFilter.filters.flatMap(parseFilter)
  }
  if (fieldFilter) {
    const field = parseField(fieldFilter.field)
    return [{ field, op: fieldFilter.op, value: parseOperand(field, fieldFilter.value) }]
  }
  if (unaryFilter) {
    const { field, op } = unaryFilter
    return [{ field: parseField(field), op, value: { nullValue: null } }]
  }
  throw invalid('A filter without a condition.')
}

function parseCursor({ values = [], before = false }: WireCursor, order: Order[]): Cursor {
  if (values.length > order.length) throw invalid('A cursor with more values than the order has fields.')
  return { values: values.map((value, i) => parseOperand(order[i]!.field, value)), before }
}

const parseField = ({ fieldPath }: FieldReference): Field =>
  fieldPath === NAME ? [NAME] : parseFieldPath(fieldPath)

/** Names of documents are compared as paths. */
function parseOperand(field: Field, value: Value): Value {
  normalize(value)
  if (!isName(field)) return value
  if (value.arrayValue) {
    return { arrayValue: { values: value.arrayValue.values?.map((one) => parseOperand(field, one)) } }
  }
  if (!value.referenceValue) throw invalid('Documents are found by reference only.')
  return { referenceValue: pathOf(value.referenceValue) }
}

export const valueAt = (document: Document, field: Field): Value | undefined =>
  isName(field) ? { referenceValue: document.path } : getField(document.fields, field)

export const matches = (document: Document, filters: Filter[]): boolean =>
  filters.every((filter) => holds(filter, valueAt(document, filter.field)))

function holds({ op, value: wanted }: Filter, value: Value | undefined): boolean {
  if (!value) return false
  const isOneOf = (values: Value[]) => values.some((one) => sameValue(one, value))
  switch (op) {
    case 'EQUAL':
      return sameValue(value, wanted)
    case 'NOT_EQUAL':
      return !isNull(value) && !sameValue(value, wanted)
    case 'LESS_THAN':
      return rankOf(value) === rankOf(wanted) && compareValues(value, wanted) < 0
    case 'LESS_THAN_OR_EQUAL':
      return rankOf(value) === rankOf(wanted) && compareValues(value, wanted) <= 0
    case 'GREATER_THAN':
      return rankOf(value) === rankOf(wanted) && compareValues(value, wanted) > 0
    case 'GREATER_THAN_OR_EQUAL':
      return rankOf(value) === rankOf(wanted) && compareValues(value, wanted) >= 0
    case 'IN':
      return isOneOf(listOf(wanted))
    case 'NOT_IN':
      return !isNull(value) && !isOneOf(listOf(wanted))
    case 'ARRAY_CONTAINS':
      return listOf(value).some((one) => sameValue(one, wanted))
    case 'ARRAY_CONTAINS_ANY':
      return listOf(value).some((one) => listOf(wanted).some((other) => sameValue(one, other)))
    case 'IS_NULL':
      return isNull(value)
    case 'IS_NOT_NULL':
      return !isNull(value)
    case 'IS_NAN':
      return Number.isNaN(numberOf(value))
    case 'IS_NOT_NAN':
      return !isNull(value) && !Number.isNaN(numberOf(value))
    default:
      throw invalid(`Unknown condition: ${op}`)
  }
}

const isNull = (value: Value) => 'nullValue' in value
const listOf = (value: Value) => value.arrayValue?.values ?? []

export function inOrder(order: Order[]): (a: Document, b: Document) => number {
  return (a, b) => {
    for (const { field, descending } of order) {
      const difference = isName(field)
        ? compareText(a.path, b.path)
        : compareValues(getField(a.fields, field)!, getField(b.fields, field)!)
      if (difference !== 0) return descending ? -difference : difference
    }
    return 0
  }
}

/** Reads the result out of the documents that have the equal fields, which stand in the query's order. */
export function readQuery({ filters, order, start, end, limit }: Query, sorted: Document[]): Document[] {
  const conditions = filters.filter(({ op }) => op !== 'EQUAL')
  const [first] = order
  // Conditions on the first field of the order cut off one end of the list, like a cursor.
  const lower = conditions.filter(
    ({ field, op }) =>
      field.join() === first!.field.join() && op.startsWith(first!.descending ? 'LESS' : 'GREATER'),
  )
  const isBefore = (document: Document) =>
    (start !== undefined && isBehind(start, document, order) === false) ||
    lower.some(({ value }) => {
      const difference = compareValues(valueAt(document, first!.field)!, value)
      return first!.descending ? difference > 0 : difference < 0
    })

  const result: Document[] = []
  for (let i = firstNot(isBefore, sorted); i < sorted.length && result.length < limit; i++) {
    const document = sorted[i]!
    if (end && isBehind(end, document, order)) break
    if (matches(document, conditions)) result.push(document)
  }
  return result
}

/** Whether a document belongs to the result of a query without a limit. */
export const isResult = (query: Query, document: Document) =>
  matches(document, query.filters) &&
  query.order.every(({ field }) => valueAt(document, field)) &&
  readQuery(query, [document]).length > 0

function isBehind({ values, before }: Cursor, document: Document, order: Order[]): boolean {
  for (const [i, value] of values.entries()) {
    const difference = compareValues(valueAt(document, order[i]!.field)!, value)
    if (difference !== 0) return order[i]!.descending ? difference < 0 : difference > 0
  }
  return before
}

/** The index of the first document that fails the test, by binary search: those that pass it come first. */
function firstNot(test: (document: Document) => boolean, sorted: Document[]): number {
  let low = 0
  let high = sorted.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (test(sorted[middle]!)) low = middle + 1
    else high = middle
  }
  return low
}
