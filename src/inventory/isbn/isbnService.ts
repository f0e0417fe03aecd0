import * as v from 'valibot'
import { oddList, oddNumber, oddText } from '../../lib/lenientSchemas'
import type { BookData } from '../../lib/routes'

const GOOGLE_BOOKS = 'https://www.googleapis.com/books/v1/volumes'
const OPEN_LIBRARY = 'https://openlibrary.org/api/books'

/** An ISBN without the hyphens and blanks that it is printed with. */
export const cleanIsbn = (text: string) => text.replace(/[-\s]/g, '')

/** Whether the check digit is right. The last one of a short ISBN may be an X, which counts 10. */
export function validateIsbn(text: string): boolean {
  const isbn = cleanIsbn(text)
  const sum = (weight: (place: number) => number) =>
    [...isbn].reduce((sum, digit, place) => sum + weight(place) * (/x/i.test(digit) ? 10 : Number(digit)), 0)
  if (/^\d{9}[\dX]$/i.test(isbn)) return sum((place) => 10 - place) % 11 === 0
  return /^\d{13}$/.test(isbn) && sum((place) => (place % 2 ? 3 : 1)) % 10 === 0
}

/**
 * What two public catalogues know of a book, or nothing when none knows it. Fails when one of them gave no answer and the other
 * doesn't know the book: then nobody can say that the code is wrong.
 */
export async function lookupIsbn(text: string): Promise<BookData | undefined> {
  const isbn = cleanIsbn(text)
  if (!validateIsbn(isbn)) return undefined
  const answers = await Promise.allSettled([searchGoogleBooks(isbn), searchOpenLibrary(isbn)])
  for (const answer of answers) if (answer.status === 'rejected') console.warn('[isbn]', isbn, answer.reason)
  const [google, library] = answers.map((answer) =>
    answer.status === 'fulfilled' ? answer.value : undefined,
  )
  const title = google?.title || library?.title
  if (!title) {
    if (answers.some(({ status }) => status === 'rejected'))
      throw new Error('Not all catalogues of books answered')
    return undefined
  }
  return {
    title,
    authors: google?.authors?.length ? google.authors : (library?.authors ?? []),
    description: google?.description,
    publisher: library?.publisher || google?.publisher,
    publishedDate: google?.publishedDate || library?.publishedDate,
    thumbnail: library?.thumbnail || google?.thumbnail,
    isbn10: google?.isbn10 || library?.isbn10,
    isbn13: google?.isbn13 || library?.isbn13 || (isbn.length === 13 ? isbn : undefined),
    pageCount: google?.pageCount,
    language: google?.language,
  }
}

async function read(address: string): Promise<unknown> {
  const answer = await fetch(address)
  if (!answer.ok) throw new Error(`${answer.status} of ${address}`)
  return answer.json()
}

const named = oddList(v.object({ name: v.string() }))

const GoogleAnswer = v.object({
  items: oddList(
    v.object({
      volumeInfo: v.object({
        title: oddText,
        authors: oddList(v.string()),
        description: oddText,
        publisher: oddText,
        publishedDate: oddText,
        pageCount: oddNumber,
        language: oddText,
        industryIdentifiers: oddList(v.object({ type: oddText, identifier: oddText })),
        imageLinks: v.fallback(
          v.optional(v.object({ thumbnail: oddText, smallThumbnail: oddText })),
          undefined,
        ),
      }),
    }),
  ),
})

async function searchGoogleBooks(isbn: string): Promise<Partial<BookData> | undefined> {
  const found = v.parse(GoogleAnswer, await read(`${GOOGLE_BOOKS}?q=isbn:${isbn}`)).items?.[0]
  if (!found) return undefined
  const { industryIdentifiers, imageLinks, ...book } = found.volumeInfo
  const identifier = (type: string) =>
    industryIdentifiers?.findLast((entry) => entry.type === type)?.identifier
  const picture = imageLinks?.thumbnail || imageLinks?.smallThumbnail
  return {
    ...book,
    isbn10: identifier('ISBN_10'),
    isbn13: identifier('ISBN_13'),
    thumbnail: picture?.replace('http://', 'https://').replace('zoom=1', 'zoom=2'),
  }
}

const LibraryBook = v.object({
  title: oddText,
  authors: named,
  publishers: named,
  publish_date: oddText,
  cover: v.fallback(v.optional(v.object({ small: oddText, medium: oddText, large: oddText })), undefined),
})

async function searchOpenLibrary(isbn: string): Promise<Partial<BookData> | undefined> {
  const key = `ISBN:${isbn}`
  const address = `${OPEN_LIBRARY}?bibkeys=${key}&format=json&jscmd=data`
  const found = v.parse(v.record(v.string(), v.unknown()), await read(address))[key]
  if (!found) return undefined
  const { title, authors, publishers, publish_date, cover } = v.parse(LibraryBook, found)
  return {
    title,
    authors: authors?.map(({ name }) => name),
    publisher: publishers?.[0]?.name,
    publishedDate: publish_date,
    thumbnail: cover?.medium || cover?.small || cover?.large,
    isbn10: isbn.length === 10 ? isbn : undefined,
  }
}
