import { suggestAttribute, withoutSeparators } from '../../inventory/variantDetection'
import { groupBy } from '../../lib/groupBy'
import { mapInSlices } from '../../lib/slices'
import { normalizeString, withoutAccents } from '../../lib/text'
import type { ImportRow } from './file/importRows'
import type { Cell } from './file/spreadsheet'
import { partProducts } from './sameProduct'

/** What a column is called that tells sizes or colours apart. */
const OPTION =
  /^(talla|color|tamano|medida|modelo|numero|presentacion|sabor|capacidad|material|diseno|estilo|variante|opcion)/

/** Those that say it also of a row that is alone: other numbers and models may be anything. */
const SIZE = /^(talla|color|tamano|medida|sabor|presentacion|capacidad)/

const textOf = (cell: Cell | undefined) => String(cell ?? '').trim()

/** Headings are often written in capitals. */
const capitalised = (heading: string) => heading.charAt(0).toUpperCase() + heading.slice(1).toLowerCase()

/** The columns that may name a variant, with what each of the products has there. */
function optionsOf(products: readonly ImportRow[], header: readonly Cell[]) {
  return header.flatMap((cell, column) => {
    const heading = textOf(cell)
    const values = products.map(({ others }) => textOf(others[column]))
    if (!values.every(Boolean)) return []
    // A running number is no size: without a heading that says so, the values must.
    const found = suggestAttribute(values)
    const name = normalizeString(withoutAccents(heading))
    const isOption = products.length > 1 ? OPTION.test(name) || found !== 'Modelo' : SIZE.test(name)
    return isOption ? { name: capitalised(heading) || found, values } : []
  })
}

const areDistinct = (values: readonly string[]) => new Set(values.map(normalizeString)).size === values.length

/**
 * Gives rows that share a name what tells them apart in another column: three times "Playera polo" with the sizes CH, M
 * and G are "Playera polo CH" and so on, which can be grouped as variants, and found again when the list comes again.
 */
export async function tellApart(rows: readonly ImportRow[], header: readonly Cell[]): Promise<ImportRow[]> {
  const sameName = groupBy(
    rows.filter(({ nombre }) => nombre),
    ({ nombre }) => withoutSeparators(nombre),
  )
  const told = new Map<ImportRow, ImportRow>()
  await mapInSlices([...sameName.values()], (group) => {
    const products = partProducts(group)
    const isAlone = products.length === 1
    const options = optionsOf(
      products.map(([first]) => first!),
      header,
    )
    if (!options.length || (isAlone && options.length > 1)) return
    const single = options.find(({ values }) => areDistinct(values))
    const joined = products.map((_, index) => options.map(({ values }) => values[index]).join(' '))
    const option = single ?? (areDistinct(joined) ? { name: 'Modelo', values: joined } : undefined)
    if (!option) return
    products.forEach((product, index) => {
      const value = option.values[index]!
      for (const row of product) {
        const variante = { base: row.nombre, option: option.name, value, isAlone }
        told.set(row, { ...row, nombre: isAlone ? row.nombre : `${row.nombre} ${value}`, variante })
      }
    })
  })
  return rows.map((row) => told.get(row) ?? row)
}
