import type { ProfilePermission } from '../session/business/permissions'
import type { IconName } from '../ui'

interface Group {
  title: string
  icon: IconName
  /** In the order in which they are shown. */
  labels: Partial<Record<ProfilePermission, string>>
}

/** The switches of a profile. `sucursales_acceso` has none: it stays as it is. */
export const PERMISSION_GROUPS: Group[] = [
  {
    title: 'Ventas y Punto de Venta',
    icon: 'cart-outline',
    labels: {
      ventas_ver: 'Ver Ventas y Registro',
      ventas_crear: 'Realizar / Crear Ventas',
      ventas_editar: 'Editar Ventas Realizadas',
      ventas_eliminar: 'Eliminar / Anular Ventas',
    },
  },
  {
    title: 'Compras de Inventario',
    icon: 'truck-delivery-outline',
    labels: {
      compras_ver: 'Ver Compras',
      compras_crear: 'Registrar Compras',
      compras_editar: 'Editar Compras',
      compras_eliminar: 'Eliminar Compras',
    },
  },
  {
    title: 'Transferencias y Movimientos',
    icon: 'swap-horizontal',
    labels: {
      transferencias_ver: 'Ver Transferencias',
      transferencias_crear: 'Crear Transferencias',
      transferencias_editar: 'Editar Transferencias',
      transferencias_eliminar: 'Eliminar Transferencias',
    },
  },
  {
    title: 'Comprobaciones de Inventario',
    icon: 'clipboard-check-outline',
    labels: {
      comprobaciones_ver: 'Ver Comprobaciones',
      comprobaciones_crear: 'Crear Comprobaciones',
      comprobaciones_editar: 'Editar Comprobaciones',
      comprobaciones_eliminar: 'Eliminar Comprobaciones',
    },
  },
  {
    title: 'Devoluciones y Cambios',
    icon: 'backup-restore',
    labels: {
      devoluciones_ver: 'Ver Devoluciones',
      devoluciones_crear: 'Procesar / Crear Devoluciones',
      devoluciones_editar: 'Editar Devoluciones',
      devoluciones_eliminar: 'Eliminar / Anular Devoluciones',
    },
  },
  {
    title: 'Fabricación y Producción',
    icon: 'hammer-wrench',
    labels: {
      fabricaciones_ver: 'Ver Fabricaciones',
      fabricaciones_crear: 'Fabricar / Crear Productos',
      fabricaciones_editar: 'Editar Fabricaciones',
      fabricaciones_eliminar: 'Eliminar Fabricaciones',
    },
  },
  {
    title: 'Gastos',
    icon: 'cash-minus',
    labels: {
      gastos_ver: 'Ver Gastos',
      gastos_crear: 'Crear Gastos',
      gastos_editar: 'Editar Gastos',
      gastos_eliminar: 'Eliminar Gastos',
    },
  },
  {
    title: 'Clientes',
    icon: 'account-group-outline',
    labels: {
      clientes_ver: 'Ver Clientes',
      clientes_crear: 'Registrar Clientes',
      clientes_editar: 'Editar Clientes',
      clientes_eliminar: 'Eliminar Clientes',
    },
  },
  {
    title: 'Proveedores',
    icon: 'domain',
    labels: {
      proveedores_ver: 'Ver Proveedores',
      proveedores_crear: 'Registrar Proveedores',
      proveedores_editar: 'Editar Proveedores',
      proveedores_eliminar: 'Eliminar Proveedores',
    },
  },
  {
    title: 'Productos e Inventario',
    icon: 'package-variant-closed',
    labels: {
      productos_ver: 'Ver Catálogo de Productos',
      productos_crear: 'Crear Productos',
      productos_editar: 'Editar Productos',
      productos_eliminar: 'Eliminar Productos',
      precios_compra_ver: 'Ver Precios de Compra / Costo',
    },
  },
  {
    title: 'Sucursales',
    icon: 'storefront-outline',
    labels: {
      sucursales_ver: 'Ver Sucursales',
      sucursales_crear: 'Crear Sucursales',
      sucursales_editar: 'Editar Sucursales',
      sucursales_eliminar: 'Eliminar Sucursales',
    },
  },
  {
    title: 'Informes y Reportes',
    icon: 'chart-box-outline',
    labels: { informes_ver: 'Ver Informes y Reportes de Ganancias' },
  },
]
