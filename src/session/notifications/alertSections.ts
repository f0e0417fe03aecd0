import type { IconName } from '../../ui'
import type { AlertSwitch } from './useNotificationsStore'

interface AlertKind {
  name: AlertSwitch
  icon: IconName
  label: string
  hint: string
}

export const ALERT_SECTIONS: { title: string; kinds: AlertKind[] }[] = [
  {
    title: 'Alertas de Inventario',
    kinds: [
      {
        name: 'bajoStockAlertEnabled',
        icon: 'package-variant-closed-remove',
        label: 'Alertas de Bajo Stock',
        hint: 'Notificar cuando un producto pase de tener stock normal a bajo stock o agotado.',
      },
      {
        name: 'stockAgotadoAlertEnabled',
        icon: 'package-variant-closed',
        label: 'Producto Agotado (Stock 0)',
        hint: 'Alerta inmediata cuando las existencias de un producto lleguen a cero.',
      },
    ],
  },
  {
    title: 'Ventas y Finanzas',
    kinds: [
      {
        name: 'cierreCajaAlertEnabled',
        icon: 'cash-register',
        label: 'Resumen de Cierre de Caja',
        hint: 'Notificación al finalizar la jornada o turno con el resumen de ventas.',
      },
      {
        name: 'ajusteStockAlertEnabled',
        icon: 'cash-sync',
        label: 'Entradas y Retiros de Caja',
        hint: 'Notificar cuando alguien ponga dinero en la caja o lo saque a mano.',
      },
      {
        name: 'abonosVencidosAlertEnabled',
        icon: 'cash-check',
        label: 'Abonos Recibidos',
        hint: 'Notificar cuando un cliente abone a su plan de pago o lo liquide.',
      },
      {
        name: 'metasVentasAlertEnabled',
        icon: 'trophy-outline',
        label: 'Metas de Ventas',
        hint: 'Notificaciones al lograr los hitos u objetivos de facturación de la tienda.',
      },
    ],
  },
  {
    title: 'Operaciones y Sucursales',
    kinds: [
      {
        name: 'transferenciasAlertEnabled',
        icon: 'truck-fast-outline',
        label: 'Transferencias entre Sucursales',
        hint: 'Avisos cuando se envía o recibe mercancía transferida desde otra tienda.',
      },
    ],
  },
  {
    title: 'Taller y Servicio Técnico',
    kinds: [
      {
        name: 'nuevoReciboTallerAlertEnabled',
        icon: 'tools',
        label: 'Nuevo Recibo de Taller',
        hint: 'Notificar cada vez que se cree o ingrese un nuevo recibo de servicio técnico.',
      },
    ],
  },
  {
    title: 'Seguridad y Administración',
    kinds: [
      {
        name: 'loginAlertEnabled',
        icon: 'shield-account-outline',
        label: 'Inicio de Sesión',
        hint: 'Recibir una notificación cuando se detecte un nuevo inicio de sesión en tu cuenta.',
      },
      {
        name: 'perfilSeguridadAlertEnabled',
        icon: 'account-cog-outline',
        label: 'Cambios de Perfil o Seguridad',
        hint: 'Notificar modificaciones en el correo, contraseña o datos personales.',
      },
      {
        name: 'permisosUsuariosAlertEnabled',
        icon: 'account-group-outline',
        label: 'Permisos y Usuarios',
        hint: 'Notificar cambios de rol, permisos de acceso o asignación a sucursales.',
      },
    ],
  },
]
