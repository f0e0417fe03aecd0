import { and, asc, eq, gte, lte } from 'drizzle-orm'
import { type Reader, type Tx, write } from '../../database'
import { cloudNow } from '../../database/cloud/cloudTime'
import { alive } from '../../database/query/conditions'
import { cortesHistoricos, type PaymentInstrument } from '../../database/tables'
import { emit } from '../../lib/appEvents'
import { formatDateTime } from '../../lib/dates'
import { groupBy } from '../../lib/groupBy'
import { formatMoney, sumMoney } from '../../lib/money'
import { useActiveStore } from '../../session/business/useActiveStore'
import { inStore } from '../../session/tiendas/tiendasQueries'
import { PAID_BY } from '../documents/methodName'
import { startOfCut } from './cuts'
import { type DatedMoney, type MoneyOwner, readMoney } from './moneyQueries'
import { tillEntry } from './shiftMoney'
import { readShift } from './shifts'

/** By how much a change alters the money of a shift. */
interface ShiftChange {
  /** The store whose till it is. */
  tiendaId: string
  /** The cut that has closed the shift. The open one has none. */
  fechaCorte?: number
  instrument: PaymentInstrument
  amount: number
}

/**
 * Like `write`, for whatever changes money: a document, its instalments, an expense. A cut never changes, so the event
 * `onClosedShiftChanged` tells by how much something that is dated in a shift already cut would have changed it. A new
 * record needs its id before it is written; one that is dated now can be saved with `write`.
 */
export async function writeMoney<T>(
  name: string,
  owner: MoneyOwner,
  work: (tx: Tx) => Promise<T>,
): Promise<T> {
  const { result, changes } = await write(name, async (tx) => {
    const before = await readMoney(tx, owner)
    const result = await work(tx)
    return { result, changes: await shiftChanges(tx, before, await readMoney(tx, owner)) }
  })
  if (changes.some(({ fechaCorte }) => fechaCorte)) {
    emit('onClosedShiftChanged', await closedShiftNotice(changes))
  }
  return result
}

/** What a change of money records from `before` to `after` alters in shifts, the oldest shift first. */
async function shiftChanges(
  reader: Reader,
  before: DatedMoney[],
  after: DatedMoney[],
): Promise<ShiftChange[]> {
  const entries = [...entriesOf(before, -1), ...entriesOf(after, 1)]
  const moved = sumBy(
    entries,
    ({ tiendaId, fecha, createdAt, instrument }) => `${tiendaId} ${fecha} ${createdAt} ${instrument}`,
  )
  const changes: ShiftChange[] = []
  for (const { instrument, amount, ...record } of moved) {
    const fechaCorte = await readCutOf(reader, record)
    if (fechaCorte || (await isInOpenShift(reader, record))) {
      changes.push({ tiendaId: record.tiendaId, fechaCorte, instrument, amount })
    }
  }
  return sumBy(
    changes,
    ({ tiendaId, fechaCorte, instrument }) => `${tiendaId} ${fechaCorte} ${instrument}`,
  ).sort((a, b) => (a.fechaCorte ?? Number.POSITIVE_INFINITY) - (b.fechaCorte ?? Number.POSITIVE_INFINITY))
}

/** Whether a record is in the present shift of its store. What is dated ahead is in none yet. */
async function isInOpenShift(reader: Reader, { tiendaId, fecha }: Pick<DatedMoney, 'tiendaId' | 'fecha'>) {
  const now = cloudNow()
  return fecha <= now && fecha > (await readShift(reader, tiendaId, now)).start
}

/** What the records add to their tills; with `sign` -1 what they take off. */
const entriesOf = (records: DatedMoney[], sign: 1 | -1) =>
  records.flatMap((record) => {
    const entry = tillEntry(record)
    const { tiendaId, fecha, createdAt } = record
    return entry
      ? [{ tiendaId, fecha, createdAt, instrument: entry.instrument, amount: sign * entry.amount }]
      : []
  })

/** Joins items with the same key and adds up their amounts. Items that come to 0 are left out. */
const sumBy = <Item extends { amount: number }>(items: Item[], keyOf: (item: Item) => string): Item[] =>
  [...groupBy(items, keyOf).values()]
    .map((same) => ({ ...same[0]!, amount: sumMoney(same.map(({ amount }) => amount)) }))
    .filter(({ amount }) => amount !== 0)

/** The time of the cut that closed the shift to which a record belongs; nothing if no cut did. */
async function readCutOf(
  reader: Reader,
  { tiendaId, fecha, createdAt }: Pick<DatedMoney, 'tiendaId' | 'fecha' | 'createdAt'>,
): Promise<number | undefined> {
  const [corte] = await reader
    .select({ fechaCorte: cortesHistoricos.fechaCorte, start: startOfCut })
    .from(cortesHistoricos)
    .where(
      and(
        eq(cortesHistoricos.tiendaId, tiendaId),
        gte(cortesHistoricos.fechaCorte, fecha),
        lte(cortesHistoricos.fechaCorte, cloudNow()),
        alive(cortesHistoricos),
      ),
    )
    .orderBy(asc(cortesHistoricos.fechaCorte))
    .limit(1)
  // What is dated before a store's first shift belongs to its cut if it was saved afterwards, see `Interval`.
  return corte && (fecha > corte.start || createdAt > corte.fechaCorte) ? corte.fechaCorte : undefined
}

async function closedShiftNotice(changes: readonly ShiftChange[]): Promise<string> {
  const closed: string[] = []
  const open: string[] = []
  for (const change of changes) {
    const { tiendaId, fechaCorte, instrument, amount } = change
    // An instalment may lie in the till of another store than that of its sale: there the money is put right.
    const where = tiendaId === useActiveStore.getState().activeStoreId ? '' : await inStore(tiendaId)
    const inWords = `${where}: ${amount > 0 ? '+' : ''}${formatMoney(amount)} ${PAID_BY[instrument]}`
    if (fechaCorte) closed.push(`Corte del ${formatDateTime(fechaCorte)}${inWords}`)
    else open.push([`Turno actual${inWords}.`, ...howToPutRight(change)].join(' '))
  }
  return [
    'El cambio cae en un turno que ya se cortó:',
    closed.join('\n'),
    'El corte queda como está. Si por esto entra o sale dinero hoy, regístralo en "Caja".',
    ...open,
  ].join('\n\n')
}

/** What to enter where the cash of the present shift lies otherwise than it expects now. */
function howToPutRight({ instrument, amount }: ShiftChange): string[] {
  if (instrument !== 'efectivo') return []
  return [
    amount > 0
      ? 'Si salió hoy de esta caja, regístralo en «Retirar Dinero».'
      : 'Si entró hoy, en «Ingresar Dinero».',
  ]
}
