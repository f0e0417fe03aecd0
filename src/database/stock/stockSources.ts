import type { StockSource } from '../declare/triggers'
import { AttributeKey } from '../tables'

/** The columns of a document that say whether, where and when its goods move. Another total or comment moves none. */
const MOVING = [
  'tipo_movimiento',
  'tienda_id',
  'fecha',
  'metodo_pago',
  'estado_compra',
  'orden_servicio_id',
  'created_at',
  'is_deleted',
]
const valuesOf = (row: 'old' | 'new') => MOVING.map((column) => `${row}.${column}`).join(', ')
const isMoved = `(${valuesOf('old')}) is not (${valuesOf('new')})`

/**
 * For each table: the products whose stock must be computed again when a row changes. Parents and kits needn't be
 * named: they are added when the queue is worked off.
 */
export const stockSources: Record<string, StockSource> = {
  movimiento_productos: (row) => `select ${row}.producto_id`,
  movimientos: (row, event) => `select producto_id from movimiento_productos where movimiento_id = ${row}.id
    ${event === 'update' ? `and ${isMoved}` : ''}`,
  productos: (row) => `select ${row}.id union all select ${row}.parent_id`,
  product_attributes: (row) =>
    `select ${row}.product_id where ${row}.attribute_key = '${AttributeKey.stockIlimitado}'`,
  kit_items: (row) => `select ${row}.kit_id`,
  // A new store needs a row for each product, with 0. The stock of a store that is opened again is outdated.
  tiendas: (row, event) => {
    if (event === 'insert') return 'select id from productos'
    if (event === 'update' && row === 'old')
      return 'select id from productos where old.is_deleted > new.is_deleted'
    return 'select null'
  },
}
