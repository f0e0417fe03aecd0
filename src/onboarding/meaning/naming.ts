import type { KnownItem } from './knownItems'
import { isVariantValue, type StatedOption } from './statedOptions'

/** What a row of a price list, or an entry of another app's file, says about the article that it means. */
export interface Naming {
  /** The id that the other app gave it. */
  legacyId?: string
  nombre: string
  codigoBarras?: string
  precioPublico?: number
  marca?: string
  autor?: string
  editorial?: string
  /** What stands in its other columns. */
  opciones?: readonly StatedOption[]
}

export type Meaning =
  /** This product, variant or service. */
  | { kind: 'known'; item: KnownItem; by: 'id' | 'barcode' | 'name' }
  /** A variant that this product doesn't have yet, with its value of each option. */
  | { kind: 'newVariant'; product: KnownItem; values: Record<string, string> }
  /** A product that the shop doesn't have. */
  | { kind: 'new' }
  /** Nothing that could be told for sure. The reason completes a sentence that begins with the name. */
  | { kind: 'unclear'; reason: string }

/** A row with its barcode in the form in which barcodes are compared. */
export type Row = Naming & { code: string }

/** The sizes and colours that a row states, and what else tells it from others of its name. */
export const variantValues = ({ opciones = [] }: Naming) =>
  opciones.filter(isVariantValue).map(({ value }) => value)
