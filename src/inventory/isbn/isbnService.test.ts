import { lookupIsbn, validateIsbn } from './isbnService'

it.each([
  ['978-607-16-0000-4', true],
  ['978-0-306-40615-7', true],
  ['978 0306406157', true],
  ['9780306406158', false],
  ['0-8044-2957-X', true],
  ['080442957x', true],
  ['0306406152', true],
  // The sum is right, but only the last place may hold an X.
  ['0X00000009', false],
  ['97803064061X7', false],
  ['75010553', false],
  ['978030640615', false],
  ['', false],
])('%s is an ISBN: %s', (text, isValid) => {
  expect(validateIsbn(text)).toBe(isValid)
})

const google = {
  items: [
    {
      volumeInfo: {
        title: 'Los pasos',
        authors: [],
        publisher: 'Otra',
        publishedDate: '1998-05',
        pageCount: '320',
        language: 'es',
        industryIdentifiers: [{ type: 'ISBN_10', identifier: '0306406152' }],
        imageLinks: { smallThumbnail: 'http://books.mx/1?zoom=1' },
      },
    },
  ],
}
const library = {
  'ISBN:9780306406157': {
    title: 'Los Pasos Perdidos',
    authors: [{ name: 'Rosa Luna' }, { name: 'Juan Sol' }],
    publishers: [{ name: 'Nopal' }],
    publish_date: '1999',
  },
}

/** What the two catalogues answer: a body, a status, or nothing at all. */
function answer(...answers: unknown[]) {
  const [googleAnswer, libraryAnswer] = answers
  return jest.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    const body = String(address).includes('google') ? googleAnswer : libraryAnswer
    if (!body) throw new TypeError('Network request failed')
    return typeof body === 'number' ? new Response('', { status: body }) : Response.json(body)
  })
}

beforeEach(() => jest.spyOn(console, 'warn').mockImplementation(() => {}))

it('puts a book together from both catalogues', async () => {
  answer(google, library)
  expect(await lookupIsbn('978-0-306-40615-7')).toEqual({
    title: 'Los pasos',
    authors: ['Rosa Luna', 'Juan Sol'],
    publisher: 'Nopal',
    publishedDate: '1998-05',
    thumbnail: 'https://books.mx/1?zoom=2',
    isbn10: '0306406152',
    isbn13: '9780306406157',
    language: 'es',
  })
})

it('makes do with one catalogue, but calls no book unknown that the other may know', async () => {
  const isbn = '9780306406157'
  answer(429, library)
  expect(await lookupIsbn(isbn)).toMatchObject({ title: 'Los Pasos Perdidos', isbn13: isbn })
  answer({ totalItems: 0 }, {})
  expect(await lookupIsbn(isbn)).toBeUndefined()
  for (const refusal of [429, undefined]) {
    answer(refusal, {})
    await expect(lookupIsbn(isbn)).rejects.toThrow()
  }
  const fetch = answer(google, library)
  fetch.mockClear()
  expect(await lookupIsbn('9780306406158')).toBeUndefined()
  expect(fetch).not.toHaveBeenCalled()
})
