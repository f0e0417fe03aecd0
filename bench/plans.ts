import { eq } from 'drizzle-orm'
import { querySalesTo } from '../src/customers/clientes/useTransaccionesCliente'
import { db, type Query, write } from '../src/database'
import { toSource } from '../src/database/live/liveQueries'
import { newRecord } from '../src/database/records/newRecord'
import { abonos, clientes, DocumentType, movimientos } from '../src/database/tables'
import { queryPlans } from '../src/ledger/plans/planQueries'
import { compareRead, type Measurement } from './compare'
import { STORES } from './data'

const CLIENTES = 500
const REGULAR = 'cliente0'

/** Each tenth sale becomes a payment plan. All but the latest are paid, in three instalments. */
export async function sellOnCredit() {
  if ((await db.select().from(abonos).limit(1)).length) return
  const sales = await db
    .select()
    .from(movimientos)
    .where(eq(movimientos.tipoMovimiento, DocumentType.venta))
    .orderBy(movimientos.fecha)
  const plans = sales
    .filter((_, index) => index % 10 === 0)
    // One customer has a fifth of them.
    .map((sale, index) => ({
      ...sale,
      metodoPago: 'credito',
      clienteId: index % 5 ? `cliente${index % CLIENTES}` : REGULAR,
    }))
  const paid = plans.slice(0, -300).flatMap(({ id, userId, fecha, costoTotal, tiendaId }) =>
    [0.5, 0.25, 0.25].map((share) => ({
      ...newRecord(userId, fecha),
      movimientoId: id,
      monto: costoTotal * share,
      fecha,
      metodoPago: 'Efectivo',
      tiendaId,
    })),
  )
  await write('plans', async (tx) => {
    const people = Array.from({ length: CLIENTES }, (_, index) => ({
      ...newRecord(sales[0]!.userId),
      id: `cliente${index}`,
      nombre: `Cliente ${index}`,
      telefono: null,
      direccion: null,
      email: null,
      comentarios: null,
    }))
    await tx.upsert(clientes, people)
    await tx.upsert(movimientos, plans)
    await tx.upsert(abonos, paid)
  })
}

/** A list as its page reads it, against its own query alone. */
function compareList(name: string, query: () => Query<unknown>): Measurement {
  const { sql, params } = toSource(query())
  return compareRead(name, query, sql, params)
}

export const plans: Measurement[] = [
  async (driver) => {
    await sellOnCredit()
    return compareList('50 newest open plans of a store', () =>
      queryPlans({ tiendas: [STORES[0]!], isOpen: true }).limit(50),
    )(driver)
  },
  compareList('All sales to a regular customer', () => querySalesTo(REGULAR)),
]
