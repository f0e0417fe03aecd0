import { sql } from 'drizzle-orm'
import type { Reader } from '../../database'
import { DocumentType } from '../../database/tables'
import { roundMoney } from '../../lib/money'
import { roundQuantity } from '../../lib/quantities'
import { goodName } from '../documents/goodName'
import { lineCost } from './lineCost'

/** How much a store sold of one product, variant, service or free text. The prices of the lines count, paid or not. */
export interface GoodSold {
  /** The id of the product or service, or `manual_` and the text of a line that names neither. */
  id: string
  nombre: string
  unidades: number
  facturacion: number
}

interface Days {
  tiendaId: string
  from: number
  to: number
}

const salesOf = ({ tiendaId, from, to }: Days) => sql`movimientos m
  cross join movimiento_productos l on l.movimiento_id = m.id and l.is_deleted = 0
  where m.tienda_id = ${tiendaId} and m.tipo_movimiento = ${DocumentType.venta} and m.is_deleted = 0
    and m.fecha >= ${from} and m.fecha <= ${to}`

/** All goods sold in a period, the most pieces first. Repair parts that went back on the shelf don't count. */
export async function readGoodsSold(reader: Reader, days: Days): Promise<GoodSold[]> {
  const rows = await reader.values<[id: string, nombre: string, unidades: number, facturacion: number]>(sql`
    with vendido as materialized (
      select nullif(l.producto_id, '') as producto_id,
        iif(nullif(l.producto_id, '') is null, coalesce(nullif(l.nombre_manual, ''), l.id), null) as texto,
        max(l.nombre_manual) as nombre_manual, total(l.cantidad) as unidades,
        total(l.cantidad * l.precio_unitario) as facturacion
      from ${salesOf(days)}
      group by 1, 2)
    select ifnull(v.producto_id, 'manual_' || v.texto),
      ${goodName('v')} as nombre, v.unidades, v.facturacion
    from vendido v left join productos p on p.id = v.producto_id
      left join servicios s on p.id is null and s.id = v.producto_id
    order by v.unidades desc, nombre`)
  return rows
    .map(([id, nombre, unidades, facturacion]) => ({
      id,
      nombre,
      unidades: roundQuantity(unidades),
      facturacion: roundMoney(facturacion),
    }))
    .filter(({ unidades, facturacion }) => unidades || facturacion)
}

/** What the goods sold in a period cost, by the id of the product or service. Components count for their kit. */
export async function readCostOfGoods(reader: Reader, days: Days): Promise<Map<string, number>> {
  const rows = await reader.values<[id: string, cost: number]>(sql`
    select coalesce(kit.producto_id, l.producto_id), total(${lineCost})
    from (select l.* from ${salesOf(days)}) l left join productos p on p.id = l.producto_id
      left join movimiento_productos kit on kit.id = nullif(l.parent_id, '')
    where ifnull(l.producto_id, '') <> '' group by 1`)
  return new Map(rows)
}
