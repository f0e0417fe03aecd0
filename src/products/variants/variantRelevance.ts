import type { Producto } from '../../database/tables'
import { comparableBarcode } from '../../inventory/catalogue/barcodes'
import { searchable } from '../../lib/text'

type Variant = Pick<Producto, 'attributesSummary' | 'nombre' | 'codigoBarras'>

const normalize = (text: string | null | undefined) => searchable(text ?? '')
const words = (text: string) => text.split(/\s+/).filter(Boolean)
const tokens = (text: string) => text.split(/[\s\-_/,.]+/).filter(Boolean)

/**
 * How well a variant fits what was typed to find its product. A code says most, then a summary like "Azul / M" that is
 * typed in full, or begun; else each word counts where it appears.
 */
export function calculateVariantRelevance(variant: Variant, searchText: string, parentName: string): number {
  const text = normalize(searchText)
  const summary = normalize(variant.attributesSummary)
  const name = normalize(variant.nombre)
  const code = normalize(variant.codigoBarras)
  const parent = normalize(parentName)
  if (!text) return 0
  // "playera azul" asks for the blue one.
  const rest = parent && text.includes(parent) ? text.replace(parent, () => '').trim() : text
  const begins = (whole: string, start: string, best: number, perSign: number) =>
    best - Math.min(500, perSign * (whole.length - start.length))

  if (code && comparableBarcode(code) === comparableBarcode(text)) return 10_000
  if (code.startsWith(text)) return 8000
  if (code.includes(text)) return 6000
  if (summary === text) return 9000
  if (name === text) return 8500
  if (rest !== text && rest && summary === rest) return 8900
  if (summary.startsWith(text)) return begins(summary, text, 7500, 10)
  if (rest && summary.startsWith(rest)) return begins(summary, rest, 7400, 10)
  // Only the product was typed: no variant is meant more than the others, unless a word is also its size.
  if (words(text).every((word) => tokens(parent).some((part) => part.startsWith(word)))) {
    return 7000 + words(text).filter((word) => tokens(summary).includes(word)).length
  }
  if (name.startsWith(text)) return begins(name, text, 7000, 5)
  return scoreWords(words(text), { summary, name, code, parent })
}

function scoreWords(
  sought: string[],
  { summary, name, code, parent }: Record<'summary' | 'name' | 'code' | 'parent', string>,
): number {
  const summaryTokens = tokens(summary)
  const nameTokens = tokens(name)
  const pointsOf = (word: string) => {
    const inSummary = summaryTokens.includes(word)
      ? 200
      : summary.startsWith(word)
        ? 150
        : summary.includes(word)
          ? 100
          : 0
    const inName = nameTokens.includes(word) ? 60 : name.includes(word) ? 40 : 0
    return inSummary + inName + (code.includes(word) ? 150 : 0)
  }
  const points = sought.map(pointsOf)
  const matched = points.filter((score) => score > 0).length
  const allIn = (...places: string[]) =>
    matched === sought.length && sought.every((word) => places.some((place) => place.includes(word)))
  const bonus = allIn(summary, parent, code) ? 600 : allIn(name, code) ? 400 : 0
  const coverage = (300 * matched) / sought.length
  return points.reduce((sum, score) => sum + score, bonus + coverage) - Math.min(50, summary.length / 2)
}

/** The best hit first. Those that fit equally well keep their order, and so do all where nothing was typed. */
export function sortVariantsByRelevance<Row extends Variant>(
  variants: readonly Row[],
  searchText: string,
  parentProduct: Pick<Producto, 'nombre'> | null | undefined,
): Row[] {
  const scores = new Map(
    variants.map((variant) => [
      variant,
      calculateVariantRelevance(variant, searchText, parentProduct?.nombre ?? ''),
    ]),
  )
  return [...variants].sort((a, b) => scores.get(b)! - scores.get(a)!)
}
