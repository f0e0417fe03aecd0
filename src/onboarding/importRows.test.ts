import { readRows } from './importRows'
import type { Cell } from './spreadsheet'

const mapping = { nombre: 0, codigo_barras: 1, precio_publico: 2, stock_inicial: 3, editorial: 4 }
const read = (...rows: Cell[][]) => readRows({ header: [], rows, firstRow: 2 }, mapping)

it('reads names, barcodes and amounts as the shop means them', async () => {
  const [row] = await read([' Camisa ', 7501234567890, '$1,250.00', '3', 'Porrúa'])
  expect(row).toMatchObject({
    nombre: 'Camisa',
    codigoBarras: '7501234567890',
    precioPublico: 1250,
    cantidades: [3],
    descripcion: '',
    attributes: [
      { attributeKey: 'editorial', attributeValue: 'Porrúa', attributeCategory: 'Información Editorial' },
    ],
    warnings: [],
  })
})

it('tells an empty cell from 0, and warns of what is no number', async () => {
  const rows = await read(
    ['A', 0, 0, 0],
    ['B', '0', '', ' '],
    ['C', null, 'doce'],
    [],
    [null, '750', 'x'],
    ['D', '7.50E+12'],
    ['E', "'0750.0", '#N/A'],
    ['#N/A', '#N/A'],
  )
  expect(rows.map((row) => [row.codigoBarras, row.precioPublico, row.cantidades, row.warnings])).toEqual([
    ['', 0, [0], []],
    ['', undefined, [], []],
    ['', undefined, [], ['Fila 4: "doce" no es un número (Precio de Venta)']],
    ['', undefined, [], ['Fila 5: Nombre vacío, omitida']],
    ['750', undefined, [], ['Fila 6: Nombre vacío, omitida']],
    ['', undefined, [], [expect.stringMatching(/^Fila 7: El código de barras/)]],
    ['0750', undefined, [], ['Fila 8: "#N/A" no es un número (Precio de Venta)']],
    ['', undefined, [], ['Fila 9: Nombre vacío, omitida']],
  ])
})
