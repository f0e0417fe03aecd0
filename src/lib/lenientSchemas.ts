import * as v from 'valibot'

// For records that others wrote: one odd value counts as missing, and the rest can be read.
export const oddText = v.fallback(v.optional(v.string()), undefined)
export const oddNumber = v.fallback(v.optional(v.number()), undefined)
export const oddList = <Item extends v.GenericSchema>(item: Item) =>
  v.fallback(v.optional(v.array(item)), undefined)
