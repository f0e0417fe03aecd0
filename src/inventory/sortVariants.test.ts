import { sortVariants } from './sortVariants'

const options = [
  { name: 'Talla', values: ['S', 'M'] },
  { name: 'Color', values: ['Rojo', 'Azul'] },
]

it('puts variants in the order of the option list', () => {
  const stored = ['Verde / S', 'Azul / M', 'Rojo / M', 'Azul / S', 'Rojo'].map((attributesSummary) => ({
    attributesSummary,
  }))
  expect(sortVariants(stored, options).map((variant) => variant.attributesSummary)).toEqual([
    'Azul / S',
    'Verde / S',
    'Rojo / M',
    'Azul / M',
    'Rojo',
  ])
  const edited = [
    { Talla: 'M', Color: 'Rojo' },
    { Talla: 'S', Color: 'Gris' },
  ].map((attributes) => ({ attributes }))
  expect(sortVariants(edited, options)).toEqual([edited[1], edited[0]])
  expect(sortVariants(stored, [])).toEqual(stored)
})
