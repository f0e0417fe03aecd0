import { joinNotes } from './joinNotes'

it('says once what is true for several rows, in the order of the first of them', () => {
  const many = [9, 4, 5, 6, 7, 8, 11].map((fila) => `Fila ${fila}: Nombre vacío, omitida`)
  expect(joinNotes([...many, 'Fila 3: A', 'Fila 10: B', 'Fila 2: B'])).toEqual([
    'Filas 2 y 10: B',
    'Fila 3: A',
    'Filas 4, 5, 6, 7, 8 y 2 más: Nombre vacío, omitida',
  ])
})
