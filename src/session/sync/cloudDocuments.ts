import { getTableName } from 'drizzle-orm'
import { type DocumentData, deleteField, serverTimestamp, Timestamp } from 'firebase/firestore'
import type { Change, CloudRow } from '../../database'
import { DELETION_KEPT } from '../../database/cloud/deletions'
import { typedFields } from '../../database/cloud/latestValues'
import { schema } from '../../database/schema'

/** Names of the tables that have a collection in the cloud. Each device computes its own stock. */
type SyncTable = Exclude<(typeof schema.tables)[number]['_']['name'], 'stock_por_tienda'>

/** All of them, in the order in which they are exchanged. */
export const SYNC_TABLES = schema.tables.map(getTableName).filter((name) => name !== 'stock_por_tienda')

/** What people read while a table is downloaded. */
const SYNC_TABLE_LABELS: Record<SyncTable, string> = {
  clientes: 'Clientes',
  perfiles: 'Perfiles de usuario',
  usuarios: 'Usuarios',
  categorias: 'Categorías',
  tipos_articulo: 'Subcategorías',
  marcas: 'Marcas',
  proveedores: 'Proveedores',
  categorias_tipos_articulo: 'Relaciones de categorías',
  categorias_marcas: 'Relaciones de marcas',
  user_tiendas: 'Asignaciones de tiendas',
  productos: 'Productos',
  product_attributes: 'Atributos de productos',
  gastos: 'Gastos',
  tiendas: 'Tiendas',
  movimientos: 'Ventas y compras',
  movimiento_productos: 'Detalles de movimientos',
  configuracion_global: 'Configuración general',
  abonos: 'Abonos',
  empresas: 'Empresas',
  ubicaciones: 'Ubicaciones de inventario',
  servicios: 'Servicios',
  movimiento_descuentos: 'Descuentos de ventas',
  promociones_config: 'Promociones configuradas',
  producto_ubicaciones: 'Ubicaciones de productos',
  kit_items: 'Artículos de kits',
  caja_sesion: 'Sesiones de caja',
  cortes_historicos: 'Cortes de caja',
  caja_ajustes: 'Ajustes de caja',
  movimiento_historial: 'Historial de movimientos',
  ordenes_servicio: 'Órdenes de servicio (Taller)',
  metas_ventas: 'Metas de ventas',
  historial_metas: 'Historial de metas',
}

export const labelOf = (table: string) => SYNC_TABLE_LABELS[table as SyncTable]

/** The row of a document: with times as numbers, and with the times that all rows have. */
export function toRow(id: string, document: DocumentData, cloudTime: number): CloudRow {
  const row: CloudRow = { ...document, id }
  for (const [name, value] of Object.entries(document)) {
    if (value instanceof Timestamp) row[name] = value.toMillis()
  }
  row.created_at ||= cloudTime
  row.last_modified_at ||= cloudTime
  return row
}

/** The fields that a change sets in its document. Others stay as they are. */
export function toDocument(
  { columns, row, typedAt }: Change,
  ownerId: string,
  cloudTime: number,
): DocumentData {
  const always = { user_id: ownerId, last_modified_at: serverTimestamp() }
  if (!row) return { ...always, is_deleted: true, expire_at: Timestamp.fromMillis(cloudTime + DELETION_KEPT) }

  const { id, ...fields } = row
  const names = Array.isArray(columns) ? columns : ['created_at', ...Object.keys(fields)]
  const changed: DocumentData = Object.fromEntries(names.map((name) => [name, fields[name]]))
  if ('created_at' in changed) {
    changed.created_at = Timestamp.fromMillis(Number(changed.created_at) || cloudTime)
  }
  // A record that came back to life must not expire with its old deletion.
  if (changed.is_deleted === false) changed.expire_at = deleteField()
  return { ...changed, ...(typedAt && typedFields(row, typedAt)), ...always }
}
