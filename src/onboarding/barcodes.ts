import { comparableBarcode } from '../inventory/catalogue/barcodes'
import { isbn13Of } from '../inventory/isbn/isbnForms'
import { withoutAccents } from '../lib/text'

/** What people write where a product has no code, without signs and spaces: "S/C", "N/A", "-", "0000". */
const FILLER =
  /^(0*|x+|s[cn]|na|nd|no|none|null|nan|ninguno|pendiente|noaplica|notiene|sin(codigo|clave|numero|sku|barras)?|sincodigodebarras)$/

const isFiller = (code: string) =>
  FILLER.test(
    withoutAccents(code)
      .toLowerCase()
      .replace(/[^a-z0-9]/g, ''),
  )

/** The barcode that a cell holds; nothing where it only says that there is none. */
export function readBarcode(text: string): string {
  // An apostrophe keeps Excel from reading a number, ".0" shows that another program did.
  const code = text.replace(/^'/, '').replace(/^(\d+)\.0+$/, '$1')
  return isFiller(code) ? '' : code
}

/** The barcode of a product, or of a row, in the form in which they are compared; empty where it has none. */
export const barcodeOf = ({ codigoBarras }: { codigoBarras?: string | null }) =>
  codigoBarras ? comparableBarcode(readBarcode(codigoBarras.trim())) : ''

/** Whether a code is an ISBN. Ten digits alone may also be the number of a supplier. */
export const isIsbn = ({ codigoBarras }: { codigoBarras?: string | null }) =>
  !!codigoBarras && !/^\d{10}$/.test(codigoBarras.trim()) && isbn13Of(codigoBarras.trim()) !== undefined
