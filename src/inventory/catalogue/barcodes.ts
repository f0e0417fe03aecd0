import { and, eq, inArray, type SQL } from 'drizzle-orm'
import { db } from '../../database'
import { alive } from '../../database/query/conditions'
import { type Producto, productos, type Servicio, servicios } from '../../database/tables'
import { wasSoldIn } from '../../ledger/returns/returnQueries'
import { groupBy } from '../../lib/groupBy'
import { useDatabaseSelectionStore } from '../../session/business/useDatabaseSelectionStore'
import { isbn13Of, isbnForms, withCheckDigit } from '../isbn/isbnForms'

/** The 12 digits of a short UPC code. It leaves out zeros; its last digit but one tells where they were. */
function lengthen(short: string): string {
  const [system, a, b, c, d, e, last, check] = [...short] as [string, ...string[]]
  const restored = () => {
    if (last! <= '2') return [a, b, last, '0000', c, d, e]
    if (last === '3') return [a, b, c, '00000', d, e]
    if (last === '4') return [a, b, c, d, '00000', e]
    return [a, b, c, d, e, '0000', last]
  }
  return [system, ...restored(), check].join('')
}

/** The short form of 12 digits, where there is one. */
function shorten(long: string): string | undefined {
  const [system, a, b, c, d, e, , , h, i, j, check] = [...long]
  return [
    `${a}${b}${h}${i}${j}${c}`,
    `${a}${b}${c}${i}${j}3`,
    `${a}${b}${c}${d}${j}4`,
    `${a}${b}${c}${d}${e}${j}`,
  ]
    .map((middle) => `${system}${middle}${check}`)
    .find((short) => lengthen(short) === long)
}

/** The 12 digits of a UPC code that is written with 8, or with 10 to 13; nothing for all other codes. */
function upcOf(code: string): string | undefined {
  if (/^0\d{12}$/.test(code)) return code.slice(1)
  if (/^\d{12}$/.test(code)) return code
  // Spreadsheets take a code for a number, and cut the zeros that it begins with.
  if (/^[1-9]\d{9,10}$/.test(code) && !isbn13Of(code)) {
    const whole = code.padStart(13, '0')
    return withCheckDigit(whole.slice(0, -1)) === whole ? whole.slice(1) : undefined
  }
  return /^[01]\d{7}$/.test(code) ? lengthen(code) : undefined
}

/**
 * All ways to write one barcode, the given one first. Browsers read a UPC code as 13 digits, phones as 12 or 8, spreadsheets
 * cut its zeros, books have their ISBN with hyphens or with 10 digits, and shops have stored any of them.
 */
export function barcodeForms(text: string): string[] {
  const code = text.trim()
  const long = upcOf(code)
  if (!long) return code ? [...new Set([code, ...isbnForms(code)])] : []
  const short = /^[01]/.test(long) ? shorten(long) : undefined
  const cut = long.replace(/^0+/, '')
  return [...new Set([code, long, `0${long}`, short ?? [], upcOf(cut) === long ? cut : []].flat())]
}

/** The one form of a barcode in which lists compare it with others: all its `barcodeForms` give the same. */
export function comparableBarcode(text: string): string {
  const code = text.trim()
  return upcOf(code) ?? isbn13Of(code) ?? code.toLowerCase()
}

async function readByCode<Table extends typeof productos | typeof servicios>(
  table: Table,
  code: string,
  state: SQL | undefined = alive(table),
) {
  const forms = barcodeForms(code)
  const ownerId = useDatabaseSelectionStore.getState().selectedOwnerId ?? ''
  const rows = await db
    .select()
    .from(table)
    .where(and(inArray(table.codigoBarras, forms), eq(table.userId, ownerId), state))
  // Two articles may hold two forms of one code: then only the one with the code exactly as it was read is meant.
  const exact = rows.filter(({ codigoBarras }) => codigoBarras === forms[0])
  return (exact.length ? exact : rows) as Table['$inferSelect'][]
}

/**
 * The products and variants with a scanned code. Where it stands on several sizes of a product, that product is meant: whoever
 * sells it is asked for the size. Where it stands on a product and one of its variants, the variant is.
 */
async function readProductsByCode(code: string): Promise<Producto[]> {
  const found = await readByCode(productos, code)
  const sizes = groupBy(found, ({ parentId }) => parentId)
  const shared = [...sizes].flatMap(([id, variants]) => (id && variants.length > 1 ? id : []))
  const parents = shared.length
    ? await db
        .select()
        .from(productos)
        .where(and(inArray(productos.id, shared), alive(productos)))
    : []
  const isShared = new Set(parents.map(({ id }) => id))
  return [...found.filter(({ id, parentId }) => !sizes.has(id) && !isShared.has(parentId ?? '')), ...parents]
}

/** The product or variant that a scanned code belongs to. */
export const findByBarcode = async (code: string): Promise<Producto | undefined> =>
  (await readProductsByCode(code))[0]

/** All that a scanned code belongs to: products, variants and services. */
export const findAllByBarcode = async (code: string): Promise<(Producto | Servicio)[]> => [
  ...(await readProductsByCode(code)),
  ...(await readByCode(servicios, code)),
]

/** What a store has sold with this code and deleted since. */
export const findDeletedByBarcode = async (
  code: string,
  tiendaId: string,
): Promise<(Producto | Servicio)[]> => {
  const read = <Table extends typeof productos | typeof servicios>(table: Table) =>
    readByCode(table, code, and(eq(table.isDeleted, true), wasSoldIn(tiendaId, table.id)))
  return [...(await read(productos)), ...(await read(servicios))]
}
