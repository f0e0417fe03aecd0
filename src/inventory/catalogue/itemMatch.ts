import { inArray, or } from 'drizzle-orm'
import { textMatch } from '../../database/query/textMatch'
import type { productos, servicios } from '../../database/tables'
import { barcodeForms } from './barcodes'

/** The condition by which every search for goods finds products and services: a part of their name, description or code. */
export function itemMatch(table: typeof productos | typeof servicios, text: string) {
  const match = textMatch(text)
  return or(
    match.in(table.nombre),
    match.in(table.descripcion),
    match.in(table.codigoBarras),
    // Or a scanned code that was stored in another form.
    inArray(table.codigoBarras, barcodeForms(text)),
  )
}
