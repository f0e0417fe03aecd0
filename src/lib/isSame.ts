/** Whether two forms, or two values of them, are equal. */
export const isSame = (a: unknown, b: unknown): boolean =>
  Object.is(a, b) || (typeof a === 'object' && JSON.stringify(a, nameNaN) === JSON.stringify(b, nameNaN))

/** JSON writes NaN as null. As a text of its own a mistyped number (NaN) differs from an empty field. */
const nameNaN = (_: string, value: unknown) => (Number.isNaN(value) ? 'NaN' : value)
