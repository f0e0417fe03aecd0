import { write } from '../src/database'
import type { Driver } from '../src/database/file/driver'
import { newRecord } from '../src/database/records/newRecord'
import { DocumentType, type MetaVenta, metasVentas } from '../src/database/tables'
import { evaluarMetasDeVenta } from '../src/goals/milestones'
import { compare, type Measurement } from './compare'
import { END, STORES } from './data'

const DAY = 24 * 3_600_000
const OWNER = 'lupita'
const { venta, devolucion } = DocumentType

/** Goals for a day, a week, a month and a quarter: each for the business, for its seller and for each store. */
const goals: MetaVenta[] = [1, 7, 30, 90].flatMap((days) =>
  [null, OWNER, ...STORES].map((of) => ({
    ...newRecord(OWNER),
    nombre: 'Meta',
    moneda: 'MXN',
    montoObjetivo: 1e6,
    tipoPeriodo: 'mensual',
    tipoObjetivo: 'monto',
    tipoAmbito: of === null ? 'global' : of === OWNER ? 'usuario' : 'tienda',
    tiendaId: of === OWNER ? null : of,
    usuarioId: of === OWNER ? of : null,
    fechaInicio: END - days * DAY,
    fechaFin: Date.now() + DAY,
    activa: true,
    isRepetitiva: false,
    // Nothing is left to be announced, as after most sales.
    hitosHabilitados: null,
    ultimoHitoNotificado: 120,
    incluirTaller: true,
    filtrosObjetivo: null,
  })),
) as MetaVenta[]

/** Adds up the sales of each goal in plain SQL, without the app's rules. */
async function sumBare(driver: Driver) {
  for (const { tiendaId, usuarioId, fechaInicio, fechaFin } of goals) {
    const stores = tiendaId ? `= '${tiendaId}'` : 'in (select id from tiendas)'
    const seller = usuarioId ? 'and m.creado_por_id = ?' : ''
    const place = [fechaInicio, fechaFin, ...(usuarioId ? [usuarioId] : [])]
    await driver.all(
      `select sum(m.costo_total) from movimientos m where m.tienda_id ${stores} and m.fecha between ? and ?
       and m.tipo_movimiento in ('${venta}', '${devolucion}') and m.is_deleted = 0 ${seller}`,
      place,
    )
    await driver.all(
      `select sum(a.monto) from abonos a cross join movimientos m on m.id = a.movimiento_id
       where m.tienda_id ${stores} and a.fecha between ? and ? and a.is_deleted = 0 ${seller}`,
      place,
    )
  }
}

const evaluation: Measurement = async (driver) => {
  await write('goals', (tx) => tx.upsert(metasVentas, goals))
  return compare(`${goals.length} sales goals after a sale`, {
    form: { run: () => evaluarMetasDeVenta(OWNER) },
    bare: { run: () => sumBare(driver) },
    limit: 2,
    rounds: 15,
  })
}

export const metas: Measurement[] = [evaluation]
