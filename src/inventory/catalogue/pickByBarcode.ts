import type { Producto, Servicio } from '../../database/tables'
import { formatMoney } from '../../lib/money'
import { choose } from '../../ui'
import { findAllByBarcode } from './barcodes'

/** What a scanned code belongs to. Where it stands on several articles the user says which: `null` if none of them. */
export async function pickByBarcode(code: string): Promise<Producto | Servicio | null | undefined> {
  const found = await findAllByBarcode(code)
  if (found.length < 2) return found[0]
  const options = found.map((value) => ({
    value,
    label: value.nombre,
    hint: formatMoney(value.precioPublico),
  }))
  return (await choose('¿Cuál es?', `Varios artículos tienen el código ${code}.`, options)) ?? null
}
