import { type Permission, usePermissions } from '../session/business/permissions'
import { useTallerActive } from '../session/business/useTallerActive'
import type { ColorName, IconName } from '../ui'

interface NewDocument {
  label: string
  route:
    | 'NuevoReciboTaller'
    | 'NuevaVenta'
    | 'Devolucion'
    | 'Compras'
    | 'Transferencias'
    | 'Comprobaciones'
    | 'Fabricacion'
  icon: IconName
  color: ColorName
  /** Without it whoever runs a workshop may. */
  permission?: Permission
}

const NEW_DOCUMENTS: NewDocument[] = [
  { label: 'Recibo de Taller', route: 'NuevoReciboTaller', icon: 'tools', color: 'textSecondary' },
  {
    label: 'Venta',
    route: 'NuevaVenta',
    icon: 'cart-outline',
    color: 'success',
    permission: 'ventas_crear',
  },
  {
    label: 'Devolución',
    route: 'Devolucion',
    icon: 'backup-restore',
    color: 'danger',
    permission: 'devoluciones_crear',
  },
  {
    label: 'Compra',
    route: 'Compras',
    icon: 'package-variant-closed',
    color: 'primary',
    permission: 'compras_crear',
  },
  {
    label: 'Transferencia',
    route: 'Transferencias',
    icon: 'swap-horizontal',
    color: 'purpleVibrant',
    permission: 'transferencias_crear',
  },
  {
    label: 'Comprobación de Stock',
    route: 'Comprobaciones',
    icon: 'clipboard-check-outline',
    color: 'orangeWarning',
    permission: 'comprobaciones_crear',
  },
  {
    label: 'Fabricar Producto',
    route: 'Fabricacion',
    icon: 'hammer-wrench',
    color: 'blueVibrant',
    permission: 'fabricaciones_crear',
  },
]

/** The documents that the user may make. Nothing leads to their list where it is empty. */
export function useNewDocuments(): NewDocument[] {
  const permissions = usePermissions()
  const isTallerActive = useTallerActive()
  return NEW_DOCUMENTS.filter(({ permission }) => (permission ? permissions[permission] : isTallerActive))
}
