import { fromBook } from './prefill'

it.each([
  ['1998-05', '1998'],
  ['Mar 01, 2001', '2001'],
  ['c1999.', '1999'],
  ['s. f.', undefined],
])('takes the year of a book from %s', (publishedDate, year) => {
  const { attributes } = fromBook({ title: 'Aura', authors: [], publishedDate })
  expect(attributes.anio_publicacion).toBe(year)
})
