import type { Producto } from '../database/tables'
import { withoutSeparators } from '../inventory/variantDetection'
import { mapInSlices } from '../lib/slices'
import type { ImportRow } from './importRows'

/** The form in which barcodes are compared. */
export const barcodeOf = ({ codigoBarras }: Pick<Producto, 'codigoBarras'>) =>
  codigoBarras?.trim().toLowerCase() ?? ''

/**
 * What the rows of one product say together: a file may list it once for each place where it lies. Later rows complete
 * and correct the first.
 */
export function joinRows(rows: readonly ImportRow[]): ImportRow {
  const first = rows[0]!
  if (rows.length === 1) return first
  const latest = <Key extends keyof ImportRow>(key: Key) => (rows.findLast((row) => row[key]) ?? first)[key]
  const attributes = rows.flatMap((row) =>
    row.attributes.map((field) => [field.attributeKey, field] as const),
  )
  const repeated = rows
    .slice(1)
    .map((row) => `Fila ${row.fila}: Es el mismo producto que la fila ${first.fila} y se importó con ella`)
  return {
    ...first,
    descripcion: latest('descripcion'),
    codigoBarras: latest('codigoBarras'),
    categoria: latest('categoria'),
    subcategoria: latest('subcategoria'),
    marca: latest('marca'),
    precioPublico: latest('precioPublico'),
    precioCompra: latest('precioCompra'),
    ubicaciones: rows.flatMap((row) => row.ubicaciones),
    cantidades: rows.flatMap((row) => row.cantidades),
    attributes: [...new Map(attributes).values()],
    warnings: [...rows.flatMap((row) => row.warnings), ...repeated],
  }
}

/** The new products of a file, one row each. Rows with the same barcode or name are one product. */
export async function joinRepeated(rows: readonly ImportRow[]): Promise<ImportRow[]> {
  const barcodes = new Map<string, ImportRow[]>()
  const names = new Map<string, ImportRow[]>()
  const products = new Set<ImportRow[]>()
  await mapInSlices(rows, (row) => {
    const barcode = barcodeOf(row)
    const name = withoutSeparators(row.nombre)
    const sameName = names.get(name)
    // Sizes of a shirt may share its name: then their barcodes tell them apart.
    const isOther = !!barcode && sameName?.some((other) => other.codigoBarras)
    const product = barcodes.get(barcode) ?? (isOther ? undefined : sameName) ?? []
    product.push(row)
    products.add(product)
    if (barcode) barcodes.set(barcode, product)
    if (!sameName) names.set(name, product)
  })
  return [...products].map(joinRows)
}
