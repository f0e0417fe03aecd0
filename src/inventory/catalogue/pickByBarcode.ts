import type { Producto, Servicio } from '../../database/tables'
import { formatMoney } from '../../lib/money'
import { choose } from '../../ui'
import { findAllByBarcode, findDeletedByBarcode } from './barcodes'

/**
 * What a scanned code belongs to. Where it stands on several articles the user says which: `null` if none of them. With
 * `soldIn` it finds what this store has sold and deleted since, too.
 */
export async function pickByBarcode(
  code: string,
  soldIn?: string,
): Promise<Producto | Servicio | null | undefined> {
  const deleted = soldIn ? await findDeletedByBarcode(code, soldIn) : []
  const found = [...(await findAllByBarcode(code)), ...deleted]
  if (found.length < 2) return found[0]
  const options = found.map((value) => ({
    value,
    label: value.nombre,
    hint: [formatMoney(value.precioPublico), value.isDeleted && 'Eliminado'].filter(Boolean).join(' · '),
  }))
  return (await choose('¿Cuál es?', `Varios artículos tienen el código ${code}.`, options)) ?? null
}
