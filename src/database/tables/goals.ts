import { real, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { parseList, parseObject } from '../../lib/json'
import { flag, id, indexed, ownerColumns, timeColumns } from '../declare/columns'

/** Sales goals. */
export const metasVentas = sqliteTable(
  'metas_ventas',
  {
    id: id(),
    nombre: text('nombre').notNull(),
    tipoAmbito: text('tipo_ambito', { enum: ['global', 'tienda', 'usuario', 'combinada'] }).notNull(),
    tiendaId: text('tienda_id'),
    usuarioId: text('usuario_id'),
    tipoPeriodo: text('tipo_periodo', { enum: ['diario', 'semanal', 'mensual', 'trimestral'] }).notNull(),
    tipoObjetivo: text('tipo_objetivo', { enum: ['monto', 'unidades', 'transacciones'] }).notNull(),
    /** The target: pesos, units or sales. */
    montoObjetivo: real('monto_objetivo').notNull(),
    moneda: text('moneda').notNull(),
    fechaInicio: real('fecha_inicio').notNull(),
    fechaFin: real('fecha_fin').notNull(),
    activa: flag('activa').notNull(),
    /** JSON, see `hitosHabilitadosArray`. */
    hitosHabilitados: text('hitos_habilitados'),
    /** The highest milestone already announced in the current period. */
    ultimoHitoNotificado: real('ultimo_hito_notificado'),
    /** The end of the period in which that milestone was reached. Null on older records. */
    hitoFechaFin: real('hito_fecha_fin'),
    incluirTaller: flag('incluir_taller'),
    /** JSON, see `filtrosObjetivoObj`. */
    filtrosObjetivo: text('filtros_objetivo'),
    /** Starts again when its period has ended. */
    isRepetitiva: flag('is_repetitiva'),
    ...ownerColumns(),
    ...timeColumns(),
  },
  (t) => indexed(t.tiendaId, t.usuarioId),
)
export type MetaVenta = typeof metasVentas.$inferSelect

/** The closed periods of recurring goals. */
export const historialMetas = sqliteTable(
  'historial_metas',
  {
    id: id(),
    metaId: text('meta_id').notNull(),
    /** JSON: the goal as it was then. Empty on results that older versions stored, until their goal is changed. */
    meta: text('meta'),
    fechaInicio: real('fecha_inicio').notNull(),
    fechaFin: real('fecha_fin').notNull(),
    objetivo: real('objetivo').notNull(),
    totalAlcanzado: real('total_alcanzado').notNull(),
    /** How much of the target was reached, in whole percent. */
    porcentajeAlcanzado: real('porcentaje_alcanzado').notNull(),
    cumplida: flag('cumplida').notNull(),
    ...ownerColumns(),
    ...timeColumns(),
  },
  (t) => indexed(t.metaId),
)
export type HistorialMeta = typeof historialMetas.$inferSelect

// Whether a goal counts only the sales of one store, and whether only those of one seller.
export const needsTienda = ({ tipoAmbito }: Pick<MetaVenta, 'tipoAmbito'>) =>
  tipoAmbito === 'tienda' || tipoAmbito === 'combinada'
export const needsUsuario = ({ tipoAmbito }: Pick<MetaVenta, 'tipoAmbito'>) =>
  tipoAmbito === 'usuario' || tipoAmbito === 'combinada'

/** The percentages of a target that can be announced. A goal without a choice of its own has all of them. */
export const MILESTONES = [50, 80, 100, 120]

export const hitosHabilitadosArray = (meta: Pick<MetaVenta, 'hitosHabilitados'>) =>
  parseList<number>(meta.hitosHabilitados) ?? MILESTONES

/** The goods that count for a goal in units, by their ids. With four empty lists all goods count. */
export const filtrosObjetivoObj = (meta: Pick<MetaVenta, 'filtrosObjetivo'>) => {
  const stored = parseObject(meta.filtrosObjetivo)
  const ids = (key: string) => {
    const list = stored[key]
    return Array.isArray(list) ? list.filter((id) => typeof id === 'string') : []
  }
  return {
    productos: ids('productos'),
    categorias: ids('categorias'),
    tiposArticulo: ids('tiposArticulo'),
    marcas: ids('marcas'),
  }
}
