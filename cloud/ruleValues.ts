import { isDeepStrictEqual } from 'node:util'
import type { Fields, Value } from './values'

/**
 * What the access rules calculate with: texts, numbers, booleans and null as they are, times and durations in
 * microseconds as `bigint`, lists and maps. `undefined` is an error, like a missing field: everything
 * calculated with it is `undefined`, too, and such a condition allows nothing.
 */
export type RuleValue = unknown

function toRuleValue(value: Value): RuleValue {
  for (const kind in value) {
    switch (kind) {
      case 'stringValue':
      case 'booleanValue':
        return value[kind]
      case 'nullValue':
        return null
      case 'integerValue':
      case 'doubleValue':
        return Number(value[kind])
      case 'timestampValue':
        return toTime(value.timestampValue!)
      case 'arrayValue':
        return (value.arrayValue!.values ?? []).map(toRuleValue)
      case 'mapValue':
        return toRuleMap(value.mapValue!.fields ?? {})
    }
  }
  return value
}

export function toRuleMap(fields: Fields): Map<string, RuleValue> {
  const map = new Map<string, RuleValue>()
  for (const name in fields) map.set(name, toRuleValue(fields[name]!))
  return map
}

/** From the form that `toMicroseconds` gives. */
export const toTime = (time: string) =>
  BigInt(Date.parse(`${time.slice(0, 23)}Z`)) * 1000n + BigInt(time.slice(23, 26))

/** Which keys of two maps differ. */
class Difference {
  constructor(readonly keys: string[]) {}
}

/** The names that rules give to the kinds of values. */
export function kindOf(value: RuleValue): string {
  if (value === null) return 'null'
  if (typeof value === 'boolean') return 'bool'
  if (typeof value === 'bigint') return 'timestamp'
  if (typeof value !== 'object') return typeof value
  if (value instanceof Map) return 'map'
  if (value instanceof Difference) return 'difference'
  return Array.isArray(value) ? 'list' : 'other'
}

const isSame = (a: RuleValue, b: RuleValue) => a === b || (typeof a === 'object' && isDeepStrictEqual(a, b))

/** Combines two numbers, texts or times. Values of different kinds give an error. */
const alike =
  (combine: (a: number, b: number) => RuleValue) =>
  (a: RuleValue, b: RuleValue): RuleValue =>
    typeof a === typeof b && typeof a !== 'object' ? combine(a as number, b as number) : undefined

/** The operators, in groups: those of a later group bind more strongly. */
export const OPERATORS: Record<string, (a: RuleValue, b: RuleValue) => RuleValue>[] = [
  {
    '==': isSame,
    '!=': (a, b) => !isSame(a, b),
    '<': alike((a, b) => a < b),
    '<=': alike((a, b) => a <= b),
    '>': alike((a, b) => a > b),
    '>=': alike((a, b) => a >= b),
    in: (value, all) => {
      if (all instanceof Map) return all.has(value)
      return Array.isArray(all) ? all.some((one) => isSame(one, value)) : undefined
    },
    is: (value, kind) => (kind === 'int' ? Number.isSafeInteger(value) : kindOf(value) === kind),
  },
  { '+': alike((a, b) => a + b) },
  { '*': alike((a, b) => a * b) },
]

const patterns = new Map<string, RegExp>()

function patternOf(text: string): RegExp {
  const pattern = patterns.get(text) ?? new RegExp(`^(?:${text})$`)
  patterns.set(text, pattern)
  return pattern
}

/** `duration` stands in the rules like a value with a method of its own. */
export const DURATION = Symbol('duration')

const DAY = 86_400_000_000n

/** The methods of each kind of value. The value itself is the first parameter. */
export const METHODS: Record<string, Record<string, (...values: never[]) => RuleValue>> = {
  string: {
    lower: (text: string) => text.toLowerCase(),
    matches: (text: string, pattern: string) => patternOf(pattern).test(text),
    size: (text: string) => text.length,
    split: (text: string, separator: string) => text.split(separator),
  },
  map: {
    diff: (after: Map<string, RuleValue>, before: RuleValue) =>
      before instanceof Map
        ? new Difference(
            [...new Set([...after.keys(), ...before.keys()])].filter(
              (key) => !isSame(after.get(key), before.get(key)),
            ),
          )
        : undefined,
    get: (map: Map<string, RuleValue>, key: string, otherwise: RuleValue) =>
      map.has(key) ? map.get(key) : otherwise,
    keys: (map: Map<string, RuleValue>) => [...map.keys()],
    values: (map: Map<string, RuleValue>) => [...map.values()],
  },
  list: {
    concat: (list: RuleValue[], more: RuleValue[]) => [...list, ...more],
    hasOnly: (list: RuleValue[], allowed: RuleValue[]) => list.every((one) => allowed.includes(one)),
    removeAll: (list: RuleValue[], removed: RuleValue[]) => list.filter((one) => !removed.includes(one)),
  },
  timestamp: { toMillis: (time: bigint) => Number(time / 1000n) },
  difference: { affectedKeys: ({ keys }: Difference) => keys },
  symbol: {
    value: (_: symbol, count: number, unit: string) => (unit === 'd' ? BigInt(count) * DAY : undefined),
  },
}
