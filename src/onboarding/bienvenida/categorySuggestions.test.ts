import {
  CATEGORY_SUGGESTIONS,
  SUBCATEGORY_SUGGESTIONS,
  suggestedCategories,
  suggestedSubcategories,
  suggestedSubcategoriesMap,
} from './categorySuggestions'

it('holds the complete tables', () => {
  const names = [...SUBCATEGORY_SUGGESTIONS.values()].flat()
  expect([CATEGORY_SUGGESTIONS.size, SUBCATEGORY_SUGGESTIONS.size]).toEqual([10, 112])
  expect([names.length, new Set(names).size]).toEqual([436, 414])
})

it.each([
  // business, categories, those with subcategories, subcategories
  ['Abarrotes', 15, 15, 60],
  ['Taller', 9, 1, 4],
  ['Electronica', 14, 14, 60],
  ['Farmacia', 11, 11, 40],
  ['Ferreteria', 12, 12, 46],
  ['Libreria', 14, 14, 53],
  ['Papeleria', 14, 14, 52],
  ['Restaurante', 14, 14, 51],
  ['Ropa', 14, 14, 51],
  ['Celulares', 5, 5, 15],
  ['', 5, 5, 15],
])('offers a business of type "%s" %i categories', (tipoNegocio, categories, sections, subcategories) => {
  const suggested = suggestedCategories(tipoNegocio)
  expect([
    suggested.length,
    suggestedSubcategoriesMap(suggested).size,
    suggestedSubcategories(suggested).length,
  ]).toEqual([categories, sections, subcategories])
})

it('keeps a subcategory that another chosen category also offers', () => {
  const withoutLocks = suggestedCategories('Ferreteria').filter((name) => name !== 'Cerrajería')
  expect(suggestedSubcategories(withoutLocks)).toContain('Llaves')
  expect(suggestedSubcategories(withoutLocks)).not.toContain('Candados')
})
