import type { Producto, Servicio } from '../database/tables'

/** Why a service or a kit can't be bought, moved, made or counted: it has no stock of its own. */
export function whyNoGoods(item: Producto | Servicio): string | undefined {
  if (!('isKit' in item)) return `"${item.nombre}" es un servicio: no tiene stock.`
  if (item.isKit)
    return `"${item.nombre}" es un kit: su stock es el de sus componentes. Agrega los componentes.`
}
