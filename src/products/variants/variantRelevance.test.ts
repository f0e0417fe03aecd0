import { calculateVariantRelevance, sortVariantsByRelevance } from './variantRelevance'

const variant = (parent: string, attributesSummary: string, codigoBarras: string | null = null) => ({
  nombre: `${parent} - ${attributesSummary}`,
  attributesSummary,
  codigoBarras,
})

it.each([
  ['rojo', 'Camisa', 'Rojo', null, 9000],
  ['rojo', 'Camisa', 'Rojo Oscuro', null, 7430],
  ['rojo', 'Camisa', 'Azul', null, -2],
  ['camisa rojo', 'Camisa', 'Rojo', null, 8900],
  ['camisa ro', 'Camisa', 'Rojo', null, 7380],
  ['negro xl', 'Playera', 'Negro / XL', null, 1415],
  ['XL  negro', 'Playera', 'Negro / XL', null, 1415],
  ['12', 'Pila', '12', '7512', 6000],
  ['7512', 'Pila', '12', '7512', 10_000],
  ['funda', 'Funda', 'Negro', null, 7000],
  ['  ', 'Funda', 'Negro', null, 0],
])('"%s" fits %s %s', (text, parent, summary, code, score) => {
  expect(calculateVariantRelevance(variant(parent, summary, code), text, parent)).toBe(score)
})

it('lists the best hit first, and keeps the order of equals', () => {
  const parent = { nombre: 'Camisa' }
  const shirts = ['Verde', 'Azul', 'Rojo', 'Lila'].map((color) => variant('Camisa', color))
  const colors = (text: string) =>
    sortVariantsByRelevance(shirts, text, parent).map(({ attributesSummary }) => attributesSummary)
  expect(colors('camisa rojo')).toEqual(['Rojo', 'Azul', 'Lila', 'Verde'])
  for (const text of ['', 'camisa', 'cam']) expect(colors(text)).toEqual(['Verde', 'Azul', 'Rojo', 'Lila'])
})

it.each([
  ['playera m', 'Playera Olmo', ['Azul / CH', 'Azul / M'], 'Azul / M'],
  ['playera m', 'Playera manga larga', ['CH', 'M'], 'M'],
  ['camisa mi', 'Camisa', ['Negra', 'Militar'], 'Militar'],
  ['gorra cafe', 'Gorra', ['Negra', 'Café'], 'Café'],
])('finds with "%s" of "%s" what it says besides the product', (text, nombre, summaries, expected) => {
  const [first] = sortVariantsByRelevance(
    summaries.map((summary) => variant(nombre, summary)),
    text,
    { nombre },
  )
  expect(first!.attributesSummary).toBe(expected)
})
