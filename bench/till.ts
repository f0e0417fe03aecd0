/*
 * Times how fast the till's page and its list of past cuts are read through the app's queries,
 * each against plain SQL over the same tables. One store gets a cut for each day of five years,
 * the other just an open till with a very early date, so the page is read once for a short shift
 * and once for a very long one. The measurements depend on their order: the list of cuts needs the
 * rows that the first one writes.
 */
import { queryAjustes, queryCortes } from '../src/cash/cajaQueries'
import { toSummary } from '../src/cash/recalculo/summary'
import { db, write } from '../src/database'
import type { Driver } from '../src/database/file/driver'
import { newRecord } from '../src/database/records/newRecord'
import { cajaSesion, cortesHistoricos } from '../src/database/tables'
import { toClosedShift } from '../src/ledger/shifts/cuts'
import { queryShiftMoney, toShiftMoney } from '../src/ledger/shifts/moneyQueries'
import { readShift } from '../src/ledger/shifts/shifts'
import { compare, type Measurement } from './compare'
import { END, STORES } from './data'

const DAY = 24 * 3_600_000
const CUTS = 5 * 365

/** What the "Caja" page reads before it shows something. */
async function readPage(tiendaId: string) {
  // The shift comes first because its start bounds the two reads below.
  const shift = await readShift(db, tiendaId, Date.now())
  const rows = await db.values<never>(queryShiftMoney({ tiendaId, start: shift.start }))
  await queryAjustes(tiendaId, shift.start).limit(21)
  return toSummary(shift, toShiftMoney(rows))
}

/** Reads the same sums in plain SQL, without the app's rules. */
async function readBare(driver: Driver, tiendaId: string) {
  // An aggregate without matching rows still gives one row, holding null. So `row!` holds for a
  // store without cuts, and `?? 0` lets its shift begin at time 0.
  const [row] = await driver.all(
    'select max(fecha_corte) from cortes_historicos where tienda_id = ? and is_deleted = 0',
    [tiendaId],
  )
  const place = [tiendaId, row![0] ?? 0]
  // Shared by the queries on a single table, with its placeholders in the order of `place`. The
  // query on `abonos` finds the store through `movimientos`, so it spells out its own condition
  // with prefixes.
  const during = 'tienda_id = ? and fecha > ? and is_deleted = 0'
  await driver.all(
    `select tipo_movimiento, metodo_pago, sum(costo_total), count(*) from movimientos where ${during} group by 1, 2`,
    place,
  )
  await driver.all(
    `select a.metodo_pago, sum(a.monto), count(*) from abonos a join movimientos m on m.id = a.movimiento_id
     where m.tienda_id = ? and a.fecha > ? and a.is_deleted = 0 group by 1`,
    place,
  )
  await driver.all(`select sum(importe), count(*) from gastos where ${during}`, place)
  await driver.all(`select tipo, sum(monto), count(*) from caja_ajustes where ${during} group by 1`, place)
  await driver.all(`select * from caja_ajustes where ${during} order by fecha desc limit 21`, place)
}

/** The last 50 cuts, each with all that its shift has brought in. */
async function readCuts() {
  return (await queryCortes(cut).limit(50)).map(toClosedShift)
}

/** Reads the same sums in plain SQL, for the whole time of those shifts at once. */
async function readBareCuts(driver: Driver) {
  await driver.all(
    'select * from cortes_historicos where tienda_id = ? and is_deleted = 0 order by fecha_corte desc limit 50',
    [cut],
  )
  // The cuts lie at END - 1 day to END - 50 days, and the shift of the oldest began with the cut
  // before it, at END - 51 days.
  const place = [cut, END - 51 * DAY]
  const during = 'tienda_id = ? and fecha > ? and is_deleted = 0'
  await driver.all(
    `select fecha / ${DAY}, tipo_movimiento, metodo_pago, sum(costo_total) from movimientos where ${during} group by 1, 2, 3`,
    place,
  )
  await driver.all(
    `select a.fecha / ${DAY}, a.metodo_pago, sum(a.monto) from abonos a join movimientos m on m.id = a.movimiento_id
     where m.tienda_id = ? and a.fecha > ? and a.is_deleted = 0 group by 1, 2`,
    place,
  )
  await driver.all(`select fecha / ${DAY}, sum(importe) from gastos where ${during} group by 1`, place)
  await driver.all(
    `select fecha / ${DAY}, tipo, sum(monto) from caja_ajustes where ${during} group by 1, 2`,
    place,
  )
}

/**
 * Builds a measurement that first writes the store's rows. `prepare` is awaited before `compare`
 * starts, so its time isn't part of the result.
 */
const page =
  (name: string, tiendaId: string, prepare: () => Promise<unknown>): Measurement =>
  async (driver) => {
    await prepare()
    return compare(name, {
      form: { run: () => readPage(tiendaId) },
      bare: { run: () => readBare(driver, tiendaId) },
      limit: 2,
      rounds: 30,
    })
  }

const owner = 'lupita'
const NOTHING = { efectivoEsperado: 0, tarjetaEsperado: 0, transferenciaEsperado: 0, fondoInicial: 0 }
/**
 * The first store gets the daily cuts, the second just the open till.
 */
const [cut, never] = STORES as [string, string]

/**
 * Day 0 gives the newest cut, at END - 1 day, and day 1824 the oldest, at END - 1825 days. The
 * amounts agree from shift to shift: 900 counted less 400 withdrawn leaves 500, which is also what
 * each shift starts with.
 */
const cutEachDay = () =>
  write('cuts', (tx) =>
    tx.upsert(
      cortesHistoricos,
      Array.from({ length: CUTS }, (_, day) => ({
        ...newRecord(owner),
        tiendaId: cut,
        fechaCorte: END - (day + 1) * DAY,
        cajeroId: 'Guadalupe',
        comentarios: '',
        esperadoEfectivo: 900,
        contadoEfectivo: 900,
        discrepancia: 0,
        montoRetirado: 400,
        fondoRestante: 500,
        fondoInicial: 500,
      })),
    ),
  )

/**
 * The times stand after both spreads, so they win over any that `newRecord` brings. One
 * millisecond after the epoch puts the till before all ordinary sales.
 */
const openLongAgo = () =>
  write('till', (tx) =>
    tx
      .insert(cajaSesion)
      .values({ ...newRecord(owner), ...NOTHING, tiendaId: never, createdAt: 1, updatedAt: 1 }),
  )

export const till: Measurement[] = [
  page(`The till of a day, after ${CUTS.toLocaleString('en')} cuts`, cut, cutEachDay),
  async (driver) =>
    compare('The last 50 cuts', {
      form: { run: readCuts },
      bare: { run: () => readBareCuts(driver) },
      limit: 2,
      rounds: 30,
    }),
  page('The till of a shift that was never cut', never, openLongAgo),
]
