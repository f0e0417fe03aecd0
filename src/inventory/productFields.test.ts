import { generateAttributesSummary, getProductFields, groupFieldsByCategory } from './productFields'

const groupSizes = (tipoNegocio: string, isReligious: boolean) =>
  [...groupFieldsByCategory(getProductFields(tipoNegocio, isReligious).fields)].map(
    ([category, fields]) => `${category} ${fields.length}`,
  )

it('gives bookshops book fields, and Bible fields under their switch', () => {
  const bookGroups = [
    'Información Editorial 4',
    'Características del Libro 4',
    'Colección 3',
    'Información Adicional 1',
  ]
  expect(groupSizes('LIBRERÍA ', false)).toEqual(['Características de Biblia 1', ...bookGroups])
  expect(groupSizes('Libreria', true)).toEqual(['Características de Biblia 8', ...bookGroups])
  const keys = getProductFields('Libreria', true).fields.map(({ key }) => key)
  expect(keys[8]).toBe('editorial')
  expect(groupSizes('Papelería', true)).toEqual([])
  expect(new Set(keys).size).toBe(20)
})

it.each([
  [{ color: 'Negro', idioma: ' Español ', editorial: 'Porrúa' }, 'Porrúa | Negro | Español'],
  [{ color: '  ', edicion: undefined }, ''],
  [{}, ''],
])('sums up %j as "%s"', (attributes, summary) => {
  expect(generateAttributesSummary(attributes)).toBe(summary)
})
