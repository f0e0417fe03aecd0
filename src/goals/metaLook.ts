import type { MetaVenta } from '../database/tables'
import type { ColorName } from '../ui'
import type { ProgresoMeta } from './progress'

/** The state of a goal is said by its colour, too. */
export function colorOf({ superada, cumplida, porcentaje }: ProgresoMeta): ColorName {
  if (superada) return 'purpleVibrant'
  if (cumplida) return 'success'
  return porcentaje >= 80 ? 'orangeWarning' : 'primary'
}

export const tagsOf = ({ tipoAmbito, tipoPeriodo, tipoObjetivo }: MetaVenta): string[] =>
  [tipoAmbito, tipoPeriodo, tipoObjetivo === 'monto' ? '' : tipoObjetivo]
    .filter(Boolean)
    .map((tag) => tag.toUpperCase())
