import { utils, write } from '@e965/xlsx'

type Row = Record<string, string | number | undefined>

const BASES = ['Funda Silicón', 'Cable Tipo-C', 'Mica Vidrio', 'Audífonos Bluetooth', 'Cargador Rápido']
const COLOURS = ['Negro', 'Azul', 'Rojo', 'Rosa']
const CATEGORIES = ['Fundas', 'Cables', 'Micas', 'Audífonos', 'Cargadores', 'fundas ', 'CABLES']

/** The products of a phone shop as its owner has them in Excel: some by colour, with gaps and two ways to write a category. */
export const productRows = (count: number): Row[] =>
  Array.from({ length: count }, (_, index) => {
    const family = Math.floor(index / COLOURS.length)
    const base = BASES[family % BASES.length]
    const isByColour = family % 3 === 0
    return {
      'Nombre del Producto': isByColour
        ? `A${family} ${base} ${COLOURS[index % COLOURS.length]}`
        : `${base} modelo ${index}-${family}`,
      Descripción: index % 4 ? undefined : `${base} para celular`,
      'Código de Barras / SKU': index % 5 ? `750${String(index).padStart(10, '0')}` : undefined,
      'Precio de Venta': 49 + (family % 90) * 10,
      'Precio de Compra': 20 + (family % 90) * 5,
      Categoría: CATEGORIES[family % CATEGORIES.length],
      'Subcategoría / Tipo de Artículo': index % 2 ? base : undefined,
      Marca: index % 3 ? 'Genérica' : 'Ola',
      'Stock Inicial': index % 7 ? (index % 20) + 1 : undefined,
      Ubicación: index % 2 ? `Bodega / Estante ${(index % 9) + 1}` : 'Mostrador',
    }
  })

/** An XLSX file with these rows, for `setInputFiles` and file choosers. */
export function productFile(rows: Row[]) {
  const workbook = utils.book_new(utils.json_to_sheet(rows), 'Productos')
  return {
    name: 'productos.xlsx',
    mimeType: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    buffer: write(workbook, { type: 'buffer', bookType: 'xlsx', compression: true }) as Buffer,
  }
}
