import * as library from '@e965/xlsx'
import { parseSpreadsheet } from './spreadsheet'

const csv = (text: string, encoding: BufferEncoding = 'utf8') => new Uint8Array(Buffer.from(text, encoding))

const workbook = (bookType: 'xlsx' | 'biff8', ...sheets: unknown[][][]) => {
  const book = library.utils.book_new()
  for (const rows of sheets) library.utils.book_append_sheet(book, library.utils.aoa_to_sheet(rows))
  return new Uint8Array(library.write(book, { bookType, type: 'array' }))
}

it.each(['xlsx', 'biff8'] as const)('reads the first sheet of a workbook (%s), cells by position', (type) => {
  const rows = [[], ['Nombre', null, 'Código'], ['Piñón', null, 7501234567890], [], [null, true, 0.5], [' ']]
  expect(parseSpreadsheet(library, workbook(type, rows, [['Otra hoja'], [1]]))).toEqual({
    header: ['Nombre', null, 'Código'],
    rows: [['Piñón', null, 7501234567890], [], [null, true, 0.5]],
    firstRow: 3,
  })
})

it.each([
  ['UTF-8', csv('Código,Precio\n0750,"1,250.00"')],
  ['UTF-8 with its mark', csv('\ufeffCódigo,Precio\r\n0750,"1,250.00"\r\n')],
  ['Windows-1252', csv('Código;Precio\n0750;1,250.00', 'latin1')],
])('reads CSV in %s and keeps leading zeros', (_, bytes) => {
  const { header, rows } = parseSpreadsheet(library, bytes)
  expect([header, ...rows]).toEqual([
    ['Código', 'Precio'],
    ['0750', '1,250.00'],
  ])
})

it('reads the characters that only Windows-1252 has', () => {
  const { rows } = parseSpreadsheet(library, csv('Nombre\nLibro \x93A\xf1o\x94 \x80', 'latin1'))
  expect(rows).toEqual([['Libro “Año” €']])
})

it.each([
  ['more commas than semicolons', 'Nombre;Precio\nTaza, azul, grande;12,50', 2],
  ['a title', 'Inventario 2024,,\n,,\nNombre,Precio,Marca\nTaza,12,Ola', 4],
  ['one column and a note', 'Nombre\nTaza,frágil', 2],
  ['a column without a name', 'Producto,\nTaza,12', 2],
])('finds the columns of a file with %s', (_, text, firstRow) => {
  const sheet = parseSpreadsheet(library, csv(text))
  expect([sheet.firstRow, sheet.rows.length, sheet.rows[0]![0]]).toEqual([
    firstRow,
    1,
    expect.stringMatching(/^Taza/),
  ])
})

const tooShort = 'El archivo Excel debe tener al menos una fila de encabezados y una fila de datos.'
const wide = Array.from({ length: 50 }, (_, index) => `c${index}`)

it.each([
  [
    'a broken workbook',
    workbook('xlsx', [['Nombre'], ['Camisa']]).slice(0, 900),
    /^Error al leer el archivo/,
  ],
  ['a photo', new Uint8Array([0xff, 0xd8, 0xff, 0xe0, 0, 16, 74, 70]), /^Error al leer el archivo/],
  ['an empty file', csv(''), tooShort],
  ['an empty sheet', workbook('xlsx', []), tooShort],
  ['a lone header', csv('Nombre,Precio\n , \n'), tooShort],
  ['50 columns', workbook('xlsx', [wide, wide]), /^El archivo tiene 50 columnas/],
])('refuses %s', (_, bytes, message) => {
  expect(() => parseSpreadsheet(library, bytes)).toThrow(message)
})
