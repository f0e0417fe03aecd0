import { generateCombinationsFromOptions, renameValues } from './combinations'
import { type Attributes, completeOptions, readVariantValues, valuesInSummary } from './variantValues'

const options = [
  { name: 'Color', values: ['Rojo', 'Azul'] },
  { name: 'Talla', values: ['M', 'G'] },
]
const variant = (attributes: Attributes, id?: number) => ({ attributes, id })

it('makes one variant for each combination, and goes on with those that exist', () => {
  const known = [variant({ Talla: 'M', Color: 'Azul', Corte: 'Recto' }, 1), variant({ Color: 'Azul' }, 2)]
  expect(generateCombinationsFromOptions(options, known, (attributes) => variant(attributes))).toEqual([
    variant({ Color: 'Rojo', Talla: 'M' }),
    variant({ Color: 'Rojo', Talla: 'G' }),
    variant({ Color: 'Azul', Talla: 'M' }, 1),
    variant({ Color: 'Azul', Talla: 'G' }),
  ])
  const empty = [
    { name: ' ', values: ['x'] },
    { name: 'Color', values: [] },
  ]
  expect(generateCombinationsFromOptions(empty, known, (attributes) => variant(attributes))).toEqual([])
})

it('keeps variants of one value, and of those that a removed option told apart the first', () => {
  const makers = [variant({ Marca: 'Bayer' }, 1), variant({ Marca: 'Bayer' }, 2), variant({ Marca: 'GI' }, 3)]
  const idsFor = (name: string, variants: typeof makers, ...values: string[]) =>
    generateCombinationsFromOptions([{ name, values }], variants, (attributes) => variant(attributes)).map(
      ({ id }) => id,
    )
  expect(idsFor('Marca', makers, 'Bayer', 'Nueva')).toEqual([1, 2, undefined])
  const shirts = [variant({ Talla: 'M', Color: 'Azul' }, 1), variant({ Talla: 'M', Color: 'Rojo' }, 2)]
  expect(idsFor('Talla', shirts, 'M')).toEqual([1])
})

it('lets each variant follow its own value when the values of an option change places', () => {
  const edited = renameValues(
    [variant({ Color: 'A' }), variant({ Color: 'B', Talla: 'M' }), variant({ Talla: 'M' })],
    {
      from: 'Color',
      to: 'Tono',
      changed: new Map([
        ['A', 'B'],
        ['B', 'C'],
      ]),
    },
  )
  expect(edited.map(({ attributes }) => attributes)).toEqual([
    { Tono: 'B' },
    { Tono: 'C', Talla: 'M' },
    { Talla: 'M' },
  ])
})

it.each<[string, Attributes, Attributes, string]>([
  [
    'as the list names it, before other forms',
    { color: 'Gris', Color: 'Azul' },
    { Color: 'Azul' },
    'Papelería',
  ],
  ['in other letters', { color: 'Azul' }, { Color: 'Azul' }, 'Librería'],
  ['as grouping writes it', { variante_color: 'Azul' }, { Color: 'Azul' }, 'Papelería'],
  [
    'without what only describes a book',
    { Color: 'Azul', editorial: 'Porrúa', es_contenido_religioso: 'true', _nota: 'x', stock_minimo: '2' },
    { Color: 'Azul' },
    'Librería',
  ],
  [
    'with what the list lacks',
    { Corte: 'Recto', editorial: 'x' },
    { Corte: 'Recto', editorial: 'x' },
    'Ropa',
  ],
])('reads the values of a variant %s', (_, attributes, values, tipoNegocio) => {
  expect(readVariantValues(attributes, { options, tipoNegocio }).values).toEqual(values)
})

it.each<[string, number, Attributes]>([
  ['Azul', 0, { Modelo: 'Azul' }],
  ['Azul / Blanco', 1, { Color: 'Azul / Blanco' }],
  ['Azul / M', 2, { Color: 'Azul', Talla: 'M' }],
  ['Azul', 2, {}],
])('reads "%s" for %i options', (summary, count, values) => {
  expect(valuesInSummary(summary, options.slice(0, count))).toEqual(values)
})

it('adds to an option list what the variants have', () => {
  const variants: Attributes[] = [{ Talla: 'XL', Color: 'Azul' }, { Talla: 'M' }]
  expect(completeOptions(options.slice(1), variants)).toEqual([{ name: 'Talla', values: ['M', 'G', 'XL'] }])
  const odd = { name: 'constructor', values: [] }
  expect(completeOptions([odd], variants)).toEqual([odd])
  expect(completeOptions([], variants)).toEqual([
    { name: 'Talla', values: ['XL', 'M'] },
    { name: 'Color', values: ['Azul'] },
  ])
})
