/** The values of `after` that are others than `before`. Missing ones say nothing. */
export const differences = <Row extends object>(before: object | undefined, after: Row) =>
  Object.fromEntries(
    Object.entries(after).filter(
      ([name, value]) =>
        value !== undefined && value !== (before as Record<string, unknown> | undefined)?.[name],
    ),
  ) as Partial<Row>
