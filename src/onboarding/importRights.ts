import { type Permission, requirePermission } from '../session/business/permissions'

/** The permissions that an import of products takes, with their stock and cost. */
export const PRODUCT_RIGHTS = [
  'productos_crear',
  'productos_editar',
  'precios_compra_ver',
  'comprobaciones_crear',
] as const satisfies Permission[]

/** The permissions that an import of another app's data takes. */
export const DATA_RIGHTS = [
  ...PRODUCT_RIGHTS,
  'ventas_crear',
  'compras_crear',
  'transferencias_crear',
  'gastos_crear',
] as const satisfies Permission[]

export async function requireRights(rights: readonly Permission[]): Promise<void> {
  for (const right of rights) await requirePermission(right)
}
