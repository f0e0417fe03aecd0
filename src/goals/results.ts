import type { HistorialMeta, MetaVenta } from '../database/tables'
import { parseObject } from '../lib/json'
import { SCOPE_COLUMNS } from './progress'

/** What a result keeps of its goal, which may be edited or deleted later. Its period and target have columns of their own. */
const KEPT = ['nombre', 'moneda', 'tipoPeriodo', 'isRepetitiva', ...SCOPE_COLUMNS] as const
type KeptMeta = Pick<MetaVenta, (typeof KEPT)[number]>

export const writeMeta = (meta: MetaVenta) =>
  JSON.stringify(Object.fromEntries(KEPT.map((name) => [name, meta[name]])))

/**
 * The goal of a result as it was then. Its sales are counted again: some come late, or are edited. `today` is the goal as it is
 * now, for what a result doesn't hold, or not as a readable text. Nothing where neither is left.
 */
export function metaOf(result: HistorialMeta, today: MetaVenta | undefined): MetaVenta | undefined {
  const kept = { ...today, ...parseObject(result.meta) } as KeptMeta
  if (!kept.nombre) return undefined
  return {
    ultimoHitoNotificado: null,
    hitoFechaFin: null,
    hitosHabilitados: null,
    ...result,
    ...kept,
    id: result.id,
    fechaInicio: result.fechaInicio,
    fechaFin: result.fechaFin,
    montoObjetivo: result.objetivo,
    activa: false,
  }
}
