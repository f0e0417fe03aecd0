import { groupBy } from '../../lib/groupBy'
import { groupInSlices, mapInSlices } from '../../lib/slices'
import { normalizeString, searchable, wordsOf } from '../../lib/text'

/** The ways a file writes one category or subcategory. */
export interface NameGroup {
  /** The name that all of them are imported under; the user may change it. */
  canonicalName: string
  variations: string[]
  /** The existing names that resemble it, the closest first. */
  existingDbOptions: string[]
  /** How many rows have it. */
  count: number
}

/** All runs of neighbouring words: "a b c" holds "a", "a b", "a b c", "b", "b c" and "c". */
const phrasesOf = (words: readonly string[], longest = words.length) =>
  words.flatMap((_, start) =>
    words.slice(start, start + longest).map((_, last) => words.slice(start, start + last + 1).join(' ')),
  )

/**
 * Prepares the search for existing names that resemble one of the file, the closest first: an equal name,
 * then those that hold it as whole words, then those that it holds. "Papelería" finds "Papelería y Oficina",
 * "Arte" does not find "Cartera". A file may have thousands of names, so all of this is looked up, not compared.
 */
function createNameSearch(existing: readonly string[]) {
  const exact = new Map(existing.map((name) => [normalizeString(name), name]))
  const names = [...exact.values()]
    .map((name) => ({ name, words: wordsOf(name) }))
    .filter(({ words }) => words.length > 0)
  const longest = names.reduce((length, { words }) => Math.max(length, words.length), 0)
  const whole = groupBy(names, ({ words }) => words.join(' '))
  const phrases = names.flatMap(({ name, words }) => phrasesOf(words).map((phrase) => ({ name, phrase })))
  const holding = groupBy(phrases, ({ phrase }) => phrase)
  return (text: string): string[] => {
    const words = wordsOf(text)
    const phrase = words.join(' ')
    const similar = [
      whole.get(phrase) ?? [],
      holding.get(phrase) ?? [],
      phrasesOf(words, longest).flatMap((part) => whole.get(part) ?? []),
    ]
    const equal = exact.get(normalizeString(text)) ?? []
    return [...new Set([equal, similar.flat().map(({ name }) => name)].flat())]
  }
}

/** The groups with the names that the user chose for them before he went back to the columns. */
export function keepChosenNames(groups: readonly NameGroup[], before: readonly NameGroup[]): NameGroup[] {
  const keyOf = ({ variations }: NameGroup) => searchable(variations[0]!)
  const chosen = new Map(before.map((group) => [keyOf(group), group.canonicalName]))
  return groups.map((group) => ({
    ...group,
    canonicalName: chosen.get(keyOf(group)) ?? group.canonicalName,
  }))
}

/**
 * Groups the names of a column that are equal whatever their case, accents and blanks, the most frequent first. Each
 * group gets a name proposed: an existing one, else as the file has it.
 */
export async function proposeNames(
  values: readonly string[],
  existing: readonly string[],
): Promise<NameGroup[]> {
  const findMatchingDbEntries = createNameSearch(existing)
  const written = values.map((value) => value.trim()).filter(Boolean)
  const alike = await groupInSlices(written, searchable)
  const groups = [...alike.values()].sort((a, b) => b.length - a.length)
  return mapInSlices(groups, (group) => {
    const variations = [...new Set(group)]
    const existingDbOptions = findMatchingDbEntries(variations[0]!)
    const canonicalName = existingDbOptions[0] ?? variations[0]!
    return { canonicalName, variations, existingDbOptions, count: group.length }
  })
}
