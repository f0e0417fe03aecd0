import { withoutAccents } from '../../../lib/text'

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

/** The form in which barcodes are compared. */
export const barcodeOf = ({ codigoBarras }: { codigoBarras?: string | null }) =>
  readBarcode(codigoBarras?.trim() ?? '').toLowerCase()
