import type { StockSource } from '../declare/triggers'
import { AttributeKey } from '../tables'

/**
 * For each table the products whose stock a change of a row makes stale. Their parents and kits are not named: they
 * follow when the queue is worked off.
 */
export const stockSources: Record<string, StockSource> = {
  movimiento_productos: (row) => `select ${row}.producto_id`,
  movimientos: (row) => `select producto_id from movimiento_productos where movimiento_id = ${row}.id`,
  productos: (row) => `select ${row}.id union all select ${row}.parent_id`,
  product_attributes: (row) =>
    `select ${row}.product_id where ${row}.attribute_key = '${AttributeKey.stockIlimitado}'`,
  kit_items: (row) => `select ${row}.kit_id`,
  // A new store has no stock yet, not even zeros. That of one that was closed has stood still.
  tiendas: (row, event) => {
    if (event === 'insert') return 'select id from productos'
    if (event === 'update' && row === 'old')
      return 'select id from productos where old.is_deleted > new.is_deleted'
    return 'select null'
  },
}
