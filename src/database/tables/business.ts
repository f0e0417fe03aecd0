import { real, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { commonColumns, flag, id } from '../declare/columns'

export const clientes = sqliteTable('clientes', {
  id: id(),
  nombre: text('nombre').notNull(),
  /** Digits only, at most 10. */
  telefono: text('telefono'),
  direccion: text('direccion'),
  email: text('email'),
  comentarios: text('comentarios'),
  ...commonColumns(),
})
export type Cliente = typeof clientes.$inferSelect

/** The company data of an owner, one row each. */
export const empresas = sqliteTable('empresas', {
  id: id(),
  nombre: text('nombre').notNull(),
  tipoNegocio: text('tipo_negocio'),
  slogan: text('slogan'),
  telefono: text('telefono'),
  email: text('email'),
  sitioWeb: text('sitio_web'),
  direccion: text('direccion'),
  ciudad: text('ciudad'),
  /** The state of the country. */
  estado: text('estado'),
  codigoPostal: text('codigo_postal'),
  pais: text('pais'),
  rfc: text('rfc'),
  regimenFiscal: text('regimen_fiscal'),
  logoUri: text('logo_uri'),
  logoUrl: text('logo_url'),
  colorPrimario: text('color_primario'),
  ...commonColumns(),
})
export type Empresa = typeof empresas.$inferSelect

/** The settings of an owner's business, one row each. */
export const configuracionGlobal = sqliteTable('configuracion_global', {
  id: id(),
  usar_precio_mayorista: flag('usar_precio_mayorista'),
  permitir_stock_negativo: flag('permitir_stock_negativo'),
  tema: text('tema'),
  active_tienda_id: text('active_tienda_id'),
  nombreNegocio: text('nombre_negocio'),
  direccionNegocio: text('direccion_negocio'),
  telefonoNegocio: text('telefono_negocio'),
  rucNegocio: text('ruc_negocio'),
  emailNegocio: text('email_negocio'),
  notasNegocio: text('notas_negocio'),
  logoUri: text('logo_uri'),
  logoUrl: text('logo_url'),
  tipoNegocio: text('tipo_negocio'),
  stockMinimoGeneral: real('stock_minimo_general'),
  tallerModuloActivo: flag('taller_modulo_activo'),
  tallerPedirDesbloqueo: flag('taller_pedir_desbloqueo'),
  tallerDiasGarantiaDefecto: real('taller_dias_garantia_defecto'),
  tallerDiasEntregaDefecto: real('taller_dias_entrega_defecto'),
  tallerHorasEntregaDefecto: real('taller_horas_entrega_defecto'),
  tallerTerminosCondiciones: text('taller_terminos_condiciones'),
  ...commonColumns(),
})
export type ConfiguracionGlobal = typeof configuracionGlobal.$inferSelect

/** The longest delivery and warranty, in days. More than that leads to times that no page can show. */
export const LONGEST_DAYS = { entrega: 365, garantia: 36_500 }

const upTo = (most: number, value: number) => Math.min(Math.max(value, 0), most)

/** The settings of a business, with the defaults for those that the owner hasn't changed. */
export const businessSettings = (configuracion?: ConfiguracionGlobal) => ({
  stockMinimoGeneral: configuracion?.stockMinimoGeneral ?? 10,
  tallerPedirDesbloqueo: configuracion?.tallerPedirDesbloqueo ?? true,
  tallerDiasGarantiaDefecto: upTo(LONGEST_DAYS.garantia, configuracion?.tallerDiasGarantiaDefecto ?? 30),
  tallerDiasEntregaDefecto: upTo(LONGEST_DAYS.entrega, configuracion?.tallerDiasEntregaDefecto ?? 0),
  tallerHorasEntregaDefecto: upTo(LONGEST_DAYS.entrega * 24, configuracion?.tallerHorasEntregaDefecto ?? 2),
  tallerTerminosCondiciones: configuracion?.tallerTerminosCondiciones ?? '',
})

/** Whether a business is a bookshop: its products have fields for books, and no brands. */
export const isLibreria = (tipoNegocio: string | null | undefined) =>
  /^\s*librer[ií]a\s*$/i.test(tipoNegocio ?? '')

export const isTallerBusinessType = (tipoNegocio: string | null | undefined) =>
  /taller|electr|celular|reparaci/i.test(tipoNegocio ?? '')

/** Whether the owner uses the workshop: his own choice, and until he makes one what his kind of business suggests. */
export const isTallerActivo = (configuracion?: ConfiguracionGlobal, empresa?: Empresa) =>
  configuracion?.tallerModuloActivo ??
  isTallerBusinessType(configuracion?.tipoNegocio || empresa?.tipoNegocio)
