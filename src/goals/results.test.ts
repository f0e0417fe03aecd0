import type { HistorialMeta, MetaVenta } from '../database/tables'
import { metaOf, writeMeta } from './results'

const today = { nombre: 'Mes', tipoObjetivo: 'unidades', moneda: 'MXN' } as MetaVenta
const then = { ...today, tipoObjetivo: 'monto' } as const

it.each([
  ['kept', writeMeta(then), today, 'monto'],
  ['kept of a deleted goal', writeMeta(then), undefined, 'monto'],
  ['cut off', '{"nombre":"Mes","tipoOb', today, 'unidades'],
  ['cut off, of a deleted goal', '{"nombre":"Mes","tipoOb', undefined, undefined],
])('knows what a result has counted: %s', (_, meta, current, counted) => {
  expect(metaOf({ id: 'marzo', meta, objetivo: 100 } as HistorialMeta, current)?.tipoObjetivo).toBe(counted)
})
