import type { RouteName } from '../lib/routes'
import type { Permission, Permissions } from '../session/business/permissions'
import type { IconName } from '../ui'

interface SettingsPage {
  route: Extract<
    RouteName,
    | 'Appearance'
    | 'ConfiguracionNotificaciones'
    | 'Empresa'
    | 'Tiendas'
    | 'Usuarios'
    | 'PerfilesAcceso'
    | 'MetasVentas'
    | 'ConfiguracionItems'
  >
  title: string
  icon: IconName
  /** Without it the page isn't offered. */
  right?: Permission
}

const SECTIONS: { title: string; pages: SettingsPage[] }[] = [
  {
    title: 'Preferencias de la App',
    pages: [
      { route: 'Appearance', title: 'Apariencia', icon: 'palette-outline' },
      { route: 'ConfiguracionNotificaciones', title: 'Notificaciones', icon: 'bell-outline' },
    ],
  },
  {
    title: 'Administración',
    pages: [
      { route: 'Empresa', title: 'Empresa', icon: 'domain', right: 'sucursales_editar' },
      { route: 'Tiendas', title: 'Sucursales', icon: 'store-outline' },
      { route: 'Usuarios', title: 'Usuarios', icon: 'account-group-outline', right: 'isOwner' },
      {
        route: 'PerfilesAcceso',
        title: 'Perfiles de Acceso',
        icon: 'shield-account-outline',
        right: 'isOwner',
      },
      { route: 'MetasVentas', title: 'Metas de Ventas', icon: 'trophy-outline' },
    ],
  },
  {
    title: 'Catálogos',
    pages: [
      { route: 'ConfiguracionItems', title: 'Configuración de Productos', icon: 'tag-multiple-outline' },
    ],
  },
]

/** The sections of "Configuración", with the pages that this user may open. */
export const settingsFor = (permissions: Permissions) =>
  SECTIONS.map(({ title, pages }) => ({
    title,
    pages: pages.filter(({ right }) => !right || permissions[right]),
  }))

/** An entry of "Importar Datos". */
export interface ImportType {
  icon: IconName
  title: string
  text: string
  /** The rights that the import needs. It is offered only to users who have all of them. */
  rights: readonly Permission[]
  /** Starts the import. The row shows a spinner until the promise resolves. */
  start: () => unknown
}

export const offeredImports = (types: readonly ImportType[], permissions: Permissions) =>
  types.filter(({ rights }) => rights.every((right) => permissions[right]))
