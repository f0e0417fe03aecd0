/** The version of this script. Updates without a new package change it, too. */
export const CURRENT_VERSION = '2.0'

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
