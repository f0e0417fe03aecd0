/** The version of this script. Updates without a new package change it, too. */
export const CURRENT_VERSION = '2.2'

export interface Release {
  version: string
  /** Year, month, day. */
  date: string
  features: string[]
  fixes?: string[]
  improvements: string[]
}

/** Newest first. */
export const changelog: Release[] = [
  {
    version: '2.2',
    date: '2027-01-02',
    features: [
      '🏪 Sucursales: Al traer tus datos de otra app, Quimbo pregunta de qué sucursal es el archivo.',
      '📄 Listas de precios: Quimbo lee todas las tablas de una hoja, y encuentra los códigos a los que Excel les quitó el cero.',
    ],
    fixes: [
      '✏️ Ventas corregidas: Cada pieza cuesta lo que habría costado desde el principio, y lo devuelto se queda en lo que se reembolsó.',
      '👕 Tallas y colores: Si quitas las tallas de un producto, conserva todas sus piezas.',
      '📋 Comprobaciones: Un producto que agregas después se cuenta en ese momento.',
      '🔧 Taller: Las refacciones instaladas ya no vuelven al stock, y una garantía vencida no empieza otra vez.',
      '✉️ Invitaciones: Siguen a la vista hasta que confirmes tu correo.',
    ],
    improvements: ['🧮 Ventas a crédito: Al corregirlas ya no se ofrece cobrar.'],
  },
  {
    version: '2.1',
    date: '2027-01-02',
    features: [
      '🔐 Permisos: Para cobrar abonos, el perfil necesita "Realizar / Crear Ventas" o "Editar Ventas Realizadas". Quien solo consulta las ventas ya no cobra, y las promociones las cambia quien puede editar productos. Revisa los perfiles de tu equipo en Configuración, Perfiles de Acceso.',
      '📄 Listas de precios: Antes de guardar un archivo de Excel ves cómo quedan tus productos y qué precios suben o bajan.',
      '👕 Tallas y colores: Si agregas tallas a un producto, las piezas que ya tenías quedan en la primera, con su código y su historial.',
      '🔨 Fabricación: Lo que fabricas toma el costo de lo que lleva, si no le has puesto otro.',
    ],
    fixes: [
      '✏️ Ventas corregidas: Conservan sus promociones, y Quimbo te avisa si el cambio cae en un turno que ya se cortó.',
      '🧾 Recibos y mensajes: Las cuentas de cambios, devoluciones y reparaciones cuadran.',
      '📱 Varios teléfonos: Si dos cambian lo mismo sin internet, al conectarse conservan las piezas y los pagos.',
    ],
    improvements: ['⚡ Comprobaciones de inventario: También las de miles de productos se guardan rápido.'],
  },
  {
    version: '2.0',
    date: '2026-08-12',
    features: [
      '🚀 Versión estable: Quimbo está listo para el trabajo diario de tu negocio.',
      '🔧 Taller: Recibe equipos, sigue cada reparación y avisa a tus clientes cuando esté lista. Se activa en Configuración, Empresa, Talleres.',
      '👥 Usuarios y permisos: Invita a tu equipo y decide qué puede ver y hacer cada quien.',
      '🛒 Punto de venta: Cobra con varios métodos de pago, descuentos y apartados.',
      '📷 Escáner de códigos: Busca y agrega productos con la cámara de tu teléfono.',
      '💵 Caja: Abre turnos, registra gastos y haz el corte al cerrar el día.',
      '📦 Inventario: Organiza tus productos con variantes y arma kits con su propio precio.',
      '📍 Ubicaciones: Anota en qué pasillo, estante o vitrina está cada producto.',
      '🔔 Alertas y nube: Recibe avisos al momento y ten los mismos datos en todos tus dispositivos.',
    ],
    improvements: [
      '✨ Inicio animado: Una bienvenida nueva, en modo claro y oscuro.',
      '⚡ Base de datos más rápida: Las listas y búsquedas responden al instante, también sin internet.',
    ],
  },
]

/** What is new for someone who last read the notes of `version`. */
export function getChangesSinceVersion(version: string | null): Release[] {
  const seen = changelog.findIndex((release) => release.version === version)
  return seen > 0 ? changelog.slice(0, seen) : changelog
}
