/** Whether two forms, or parts of them, hold the same. */
export const isSame = (a: unknown, b: unknown): boolean =>
  Object.is(a, b) || (typeof a === 'object' && JSON.stringify(a, nameNaN) === JSON.stringify(b, nameNaN))

/** JSON has no NaN: without a name of its own a mistyped number would be the same as an empty field. */
const nameNaN = (_: string, value: unknown) => (Number.isNaN(value) ? 'NaN' : value)
