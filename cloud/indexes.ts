import { indexes } from '../firestore.indexes.json'
import { CloudError, invalid } from './errors'
import { isInequality, isName, type Query } from './query'

/**
 * Refuses what a Firebase project would refuse, so that it shows here and not at a customer's:
 * an order that doesn't begin with the field of an inequality, and a missing composite index.
 */
export function checkQuery({ collection, filters, order }: Query): void {
  const inequality = filters.find(isInequality)
  if (inequality && inequality.field.join('.') !== order[0]!.field.join('.')) {
    throw invalid(`The order must begin with "${inequality.field.join('.')}", which has an inequality.`)
  }

  const equal = new Set(filters.filter((filter) => !isInequality(filter)).map(({ field }) => field.join('.')))
  const last = order.findLast(({ field }) => !isName(field))
  const sorted = order
    .filter(({ field, descending }) => !isName(field) || descending !== (last?.descending ?? descending))
    .map(({ field, descending }) => `${field.join('.')} ${descending ? 'DESCENDING' : 'ASCENDING'}`)
  // One field has its own index, and equalities alone are answered by joining those.
  if (sorted.length + equal.size < 2 || sorted.length === 0) return

  const group = collection.slice(collection.lastIndexOf('/') + 1)
  const served = indexes
    .filter(({ collectionGroup }) => collectionGroup === group)
    .map(({ fields }) => {
      const names = fields.slice(0, -sorted.length).map(({ fieldPath }) => fieldPath)
      const rest = fields.slice(-sorted.length).map((field) => `${field.fieldPath} ${field.order}`)
      return rest.join() === sorted.join() && names.every((name) => equal.has(name)) ? names : []
    })
  if (new Set(served.flat()).size < equal.size) {
    throw new CloudError(
      'FAILED_PRECONDITION',
      `The query requires an index: add "${group}" with ${[...equal, ...sorted].join(', ')} to firestore.indexes.json.`,
    )
  }
}
