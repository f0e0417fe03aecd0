import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** The products whose stock must be computed again. Triggers fill it. */
export const stockQueue = sqliteTable('stock_queue', {
  productId: text('product_id').primaryKey(),
  /** Something was changed on this device, not only received from the cloud: it announces what comes of it. */
  isLocal: integer('is_local', { mode: 'boolean' }),
})
