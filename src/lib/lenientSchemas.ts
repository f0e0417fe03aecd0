import * as v from 'valibot'

// For data of other programs. A value of the wrong type counts as missing, so that the rest can still be read.
export const oddText = v.fallback(v.optional(v.string()), undefined)
export const oddNumber = v.fallback(v.optional(v.number()), undefined)
export const oddList = <Item extends v.GenericSchema>(item: Item) =>
  v.fallback(v.optional(v.array(item)), undefined)
