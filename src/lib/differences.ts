/** The values of `after` that differ from those of `before`, without undefined ones. */
export const differences = <Row extends object>(before: object | undefined, after: Row) =>
  Object.fromEntries(
    Object.entries(after).filter(
      ([name, value]) =>
        value !== undefined && value !== (before as Record<string, unknown> | undefined)?.[name],
    ),
  ) as Partial<Row>

/** A value that differs from an earlier one, else undefined: an edit leaves out what stays as it was. */
export const ifChanged = <T>(value: T, earlier: T): T | undefined => (value === earlier ? undefined : value)
