import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** The products whose stock must be computed again. Triggers fill it. */
export const stockQueue = sqliteTable('stock_queue', {
  productId: text('product_id').primaryKey(),
  /** The change was made on this device, and not only received from the cloud: then it may raise stock alerts. */
  isLocal: integer('is_local', { mode: 'boolean' }),
})
