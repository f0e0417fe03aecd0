import type { Change, Documents } from './documents'
import { denied } from './errors'
import { type Filter, isName, type Query } from './query'
import { allows, type Request, type User } from './rules'
import type { Fields, Value } from './values'
import { serverTime, type WriteMethod } from './write'

/** The documents as one user may read and write them. */
export class Access {
  constructor(
    readonly documents: Documents,
    private readonly user: User,
  ) {}

  canGet(path: string): boolean {
    return this.allows({
      method: 'get',
      path: path.split('/'),
      resource: this.documents.get(path)?.fields,
    })
  }

  /**
   * Whether a query's own conditions make every possible result readable: rules don't filter
   * results, they allow a query or refuse it. Each value of an `in` is checked by itself.
   */
  canList({ collection, filters }: Query): boolean {
    const fixed = filters.filter(({ op }) => op === 'EQUAL' || op === 'IN')
    const names = fixed.find(({ field }) => isName(field))
    if (names) {
      return valuesOf(names).every(({ referenceValue: path = '' }) =>
        this.allows({
          method: 'list',
          path: path.split('/'),
          resource: this.documents.get(path)?.fields,
        }),
      )
    }
    const path = [...collection.split('/'), undefined]
    const ways = fixed.reduce<Fields[]>(
      (known, filter) =>
        known.flatMap((fields) =>
          valuesOf(filter).map((value) => ({ ...fields, [filter.field.join('.')]: value })),
        ),
      [{}],
    )
    return ways.every((resource) => this.allows({ method: 'list', path, resource }))
  }

  /** Throws if the user may not make the change. */
  checkWrite(method: WriteMethod, { path, before, after }: Change): void {
    const request = {
      method,
      path: path.split('/'),
      resource: before?.fields,
      next: after?.fields,
      time: after && serverTime(after.updateTime),
    }
    if (!this.allows(request)) throw denied()
  }

  private allows(request: Omit<Request, 'user'>): boolean {
    return allows({ ...request, user: this.user }, this.documents)
  }
}

const valuesOf = ({ op, value }: Filter): Value[] =>
  op === 'IN' ? (value.arrayValue?.values ?? []) : [value]
