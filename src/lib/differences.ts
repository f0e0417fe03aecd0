/** The values of `after` that differ from those of `before`, without undefined ones. */
export const differences = <Row extends object>(before: object | undefined, after: Row) =>
  Object.fromEntries(
    Object.entries(after).filter(
      ([name, value]) =>
        value !== undefined && value !== (before as Record<string, unknown> | undefined)?.[name],
    ),
  ) as Partial<Row>
