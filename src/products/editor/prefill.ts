import { lookUp } from '../../lib/lookUp'
import type { Routes } from '../../lib/routes'
import { isLongCode } from '../../ui/scanning/scans'
import { blankForm, type ItemForm } from './itemForm'

type BookData = NonNullable<NonNullable<Routes['Producto']>['prefillData']>

const LANGUAGES: Record<string, string> = {
  es: 'Español',
  en: 'Inglés',
  pt: 'Portugués',
  fr: 'Francés',
  de: 'Alemán',
  it: 'Italiano',
}

/** A new product that was searched by this name or barcode. */
export const fromSearch = (text: string): Partial<ItemForm> =>
  isLongCode(text) ? { codigoBarras: text } : { nombre: text }

/** A new product that is a book found by its ISBN. */
export function fromBook(book: BookData): ItemForm {
  const {
    title,
    description,
    isbn13,
    isbn10,
    thumbnail,
    authors,
    publisher,
    pageCount,
    publishedDate,
    language,
  } = book
  const attributes = {
    autor_editor: authors.join(', '),
    editorial: publisher,
    num_paginas: pageCount?.toString(),
    anio_publicacion: publishedDate?.match(/\d{4}/)?.[0],
    idioma: language && (lookUp(LANGUAGES, language.toLowerCase()) ?? 'Otro'),
  }
  return {
    ...blankForm,
    nombre: title,
    descripcion: description ?? '',
    codigoBarras: isbn13 ?? isbn10 ?? '',
    imagenUri: thumbnail ?? null,
    attributes: Object.fromEntries(
      Object.entries(attributes).filter((entry): entry is [string, string] => !!entry[1]),
    ),
  }
}
