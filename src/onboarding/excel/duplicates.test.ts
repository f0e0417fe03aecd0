import type { Producto } from '../../database/tables'
import { variantName } from '../../database/tables'
import { detectVariantCandidatesFromRows } from '../../inventory/variantDetection'
import { findDuplicates, type KnownProduct } from './duplicates'
import { readRows } from './file/importRows'
import type { Cell } from './file/spreadsheet'
import { countKnownProduct, quantityOf, type StockAction } from './stockLines'

const product = (id: string, values: Partial<Producto> = {}) =>
  ({ id, nombre: id, parentId: null, ...values }) as Producto

const mapping = { nombre: 0, codigo_barras: 1, stock_inicial: 2, precio_compra: 3, descripcion: 4 }
const read = (rows: Cell[][]) => readRows({ header: [], rows, firstRow: 2 }, mapping)
const match = async (products: KnownProduct[], rows: Cell[][]) =>
  findDuplicates(await read(rows), products, new Map())

it('knows products by barcode, else by name', async () => {
  const { duplicateMatches, newRows } = await match(
    [
      product('Camisa', { codigoBarras: ' ABC1 ' }),
      product('Pantalón'),
      product('Cable USB'),
      // Parents are counted through their variants, so the plain product of the same name wins.
      product('cable usb', { id: 'parent' }),
      product('Cable USB - Rojo', { parentId: 'parent' }),
    ],
    [
      ['PANTALÓN', 'abc1'],
      ['pantalón  ', 'otro'],
      ['Pantalon'],
      [null, 'abc1'],
      ['Cable USB'],
      ['constructor'],
    ],
  )
  const found = duplicateMatches.map((match) => [match.row.fila, match.matchedProduct.id, match.matchReason])
  expect(found).toEqual([
    [2, 'Camisa', 'barcode'],
    [3, 'Pantalón', 'name'],
    [6, 'Cable USB', 'name'],
  ])
  expect(newRows.map((row) => row.fila)).toEqual([4, 7])
})

it('tells sizes of one name apart by their barcodes', async () => {
  const { duplicateMatches, newRows } = await match(
    [product('Playera', { codigoBarras: '1' }), product('Gorra'), product('Tornillo 1/2')],
    [['Playera', '2'], ['Playera', '1'], ['Gorra', '3'], ['Gorra', '4'], ['Gorra', '3'], ['Tornillo 1-2']],
  )
  expect(duplicateMatches.map(({ row }) => [row.nombre, row.codigoBarras])).toEqual([
    ['Playera', '1'],
    ['Gorra', '3'],
  ])
  expect(newRows.map((row) => row.fila)).toEqual([2, 5, 7])
})

it('finds the variants that the first import of the file made', async () => {
  const file = [['Camisa Polo Azul'], ['Camisa Polo - Roja'], ['Camisa Polo / Negra']]
  const [group] = await detectVariantCandidatesFromRows(await read(file))
  const variants = group!.items.map(({ variantValue }) =>
    product(variantValue, { nombre: variantName(group!.commonBaseName, variantValue), parentId: 'parent' }),
  )
  const { duplicateMatches } = await match([product('parent', { nombre: 'Camisa Polo' }), ...variants], file)
  expect(duplicateMatches.map((found) => [found.matchedProduct.id, found.isVariantChild])).toEqual([
    ['Azul', true],
    ['Roja', true],
    ['Negra', true],
  ])
})

it('leaves the stock alone where different rows fit a product by name alone', async () => {
  const known = [product('Tenis'), product('Botas'), product('Taza', { codigoBarras: '75' })]
  const { duplicateMatches, newRows } = await match(known, [
    ['Tenis', 'S/C', 3, 90, 'Talla 25'],
    ['Tenis', 'S/C', 4, 90, 'Talla 26'],
    ['Botas', '', 3, 90, 'Piel'],
    ['Botas', '', 4, '', 'Piel'],
    // Its code is sure, whatever the name.
    ['Taza', '75', 3],
    ['Taza grande', '75', 4],
  ])
  expect(newRows).toEqual([])
  expect(
    duplicateMatches.map(({ row }) => [row.nombre, quantityOf(row), row.precioCompra, row.descripcion]),
  ).toEqual([
    ['Tenis', undefined, 90, ''],
    ['Botas', 7, 90, 'Piel'],
    ['Taza', 7, undefined, ''],
  ])
  expect(duplicateMatches[0]!.row.warnings).toEqual([expect.stringMatching(/^Fila 2: Hay 2 filas distintas/)])
})

it('tells known products of one code apart by their names', async () => {
  const known = [product('Taza', { codigoBarras: '75' }), product('Plato', { codigoBarras: '75' })]
  const { duplicateMatches } = await match(known, [
    ['Taza', '75'],
    ['Plato', '75'],
  ])
  expect(duplicateMatches.map(({ matchedProduct }) => matchedProduct.id)).toEqual(['Taza', 'Plato'])
})

it('gives no product the price of another one that has its code by mistake', async () => {
  const rows = [
    ['Libreta', '100', 20],
    ['Goma', '100', 5],
    ['Regla', '200', 9],
  ]
  const sheet = { header: [], rows, firstRow: 2 }
  const known = [
    product('Libreta', { codigoBarras: '100' }),
    product('Taza', { codigoBarras: '200' }),
    product('Plato', { codigoBarras: '200' }),
  ]
  const read = await readRows(sheet, { nombre: 0, codigo_barras: 1, precio_publico: 2 })
  const { duplicateMatches, newRows } = await findDuplicates(read, known, new Map())
  expect(duplicateMatches.map(({ row }) => [row.nombre, row.precioPublico])).toEqual([['Libreta', 20]])
  expect(newRows.map(({ nombre }) => nombre)).toEqual(['Goma', 'Regla'])
})

describe('the stock of known products', () => {
  const count = async (action: StockAction, rows: Cell[][], current: number, values?: Partial<Producto>) => {
    const known = product('A', { precioCompraPromedio: 8, ...values })
    const { duplicateMatches } = await match([known], rows)
    return countKnownProduct(duplicateMatches[0]!, known, action, current)
  }

  it.each<[StockAction, Cell[][], number, number, number]>([
    ['sum', [['A', '', 3, 9]], 5, 8, 9],
    ['sum', [['A', '', 3]], -3, 0, 8],
    ['sum', [['A', '', 1]], -4, -3, 8],
    // Two rows for one product are one line: it lies on two shelves.
    ['sum', [['A', '', 3, 9], ['A', '', '1,000'], ['A']], 5, 1008, 9],
    [
      'replace',
      [
        ['A', '', 3],
        ['A', '', 4, 7],
      ],
      5,
      7,
      7,
    ],
    ['replace', [['A', '', 0]], 5, 0, 8],
  ])('%s %j with %i: %i at %i', async (action, rows, current, cantidad, precioUnitario) => {
    expect(await count(action, rows, current)).toEqual({
      line: { productoId: 'A', cantidad, precioUnitario },
    })
  })

  it.each<[string, StockAction, Cell[]]>([
    ['an empty cell', 'replace', ['A', '', ' ']],
    ['an empty cell', 'sum', ['A']],
    ['a text', 'replace', ['A', '', 'pocos']],
    ['a wish to leave it', 'ignore', ['A', '', 3]],
  ])('is left alone by %s (%s)', async (_, action, row) => {
    expect(await count(action, [row], 5)).toEqual({})
  })

  it.each<[string, StockAction, number, number, Partial<Producto>]>([
    ['of a kit', 'replace', 3, 5, { isKit: true }],
    ['without limit', 'sum', 3, 999999, {}],
    ['below 0', 'replace', -1, 5, {}],
  ])('cannot be set %s', async (_, action, quantity, current, values) => {
    expect(await count(action, [['A', '', quantity]], current, values)).toEqual({
      warning: expect.stringMatching(/^Fila 2: El stock de "A" .* no se modificó$/),
    })
  })
})
