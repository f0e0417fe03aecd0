/**
 * What a table has under a name that comes from a record; undefined where it doesn't know the name. Records may hold any word:
 * `table.constructor` would be found in every object, and close the page that shows it.
 */
export const lookUp = <Entry>(
  table: Readonly<Partial<Record<string, Entry>>>,
  name: string,
): Entry | undefined => (Object.hasOwn(table, name) ? table[name] : undefined)
