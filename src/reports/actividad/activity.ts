import {
  type Abono,
  type Gasto,
  isReturnWithoutMoney,
  type Movimiento,
  type OrdenServicio,
  refundInfo,
} from '../../database/tables'
import { documentKinds, kindOf, showsCosts } from '../../ledger/documents/documentKinds'
import type { IconName } from '../../ui'

/** Something that happened in a store, for the home page and the history. */
export interface ActivityItem {
  id: string
  title: string
  time: number
  icon: IconName
  /** Above 0 money that came in, below 0 money that went out. Workshop documents show none. */
  amount?: number
  /** The amount is what goods are worth: no money came or went. */
  isValue?: boolean
  /** The amount tells what the shop pays for its goods. */
  isCost?: boolean
}

type ActivityDocument = Pick<
  Movimiento,
  'id' | 'fecha' | 'tipoMovimiento' | 'estadoCompra' | 'costoTotal' | 'comentarios' | 'ordenServicioId'
> & {
  /**
   * It is paid in instalments, which are listed by themselves. Its total is what the goods are worth: no money came in.
   */
  countsByAbonos?: boolean
}

/** What a list is made of. Records that the user may not see are missing. */
export interface ActivityRecords {
  documents: ActivityDocument[]
  gastos?: Pick<Gasto, 'id' | 'fecha' | 'nombre' | 'importe'>[]
  abonos?: Pick<Abono, 'id' | 'fecha' | 'monto'>[]
  /** Repairs that were received and have no sale yet. Others are listed by their sale. */
  ordenes?: Pick<OrdenServicio, 'id' | 'createdAt'>[]
}

/** The list that an item is for, home page or history: each has its own titles and icons. */
type Place = 'recent' | 'history'

function documentItem(documento: ActivityDocument, place: Place): ActivityItem {
  const { id, fecha: time, tipoMovimiento, costoTotal } = documento
  const kind = kindOf(documento)
  const { [place]: look, ...rules } = documentKinds[kind]
  const isWithoutMoney = (kind === 'venta' && documento.countsByAbonos) || isReturnWithoutMoney(documento)
  const money = isWithoutMoney ? 'none' : rules.money
  const item = { id, time, icon: look.icon, title: look.title ?? `Movimiento: ${tipoMovimiento}` }
  if (!money) return item
  const amounts = {
    in: Math.abs(costoTotal),
    out: -Math.abs(costoTotal),
    // Part of what came back may have lowered a debt: only the refund went out.
    total: costoTotal < 0 ? -refundInfo(documento).montoReembolsado : costoTotal,
    none: kind === 'devolucion' ? Math.abs(costoTotal) : costoTotal,
  }
  return { ...item, amount: amounts[money], isValue: money === 'none', isCost: showsCosts(kind) }
}

/** What happened, newest first. */
export const toActivity = (
  { documents, gastos = [], abonos = [], ordenes = [] }: ActivityRecords,
  place: Place,
): ActivityItem[] =>
  [
    ...documents.map((documento) => documentItem(documento, place)),
    ...gastos.map(
      ({ id, fecha, nombre, importe }): ActivityItem => ({
        id,
        time: fecha,
        title: `Gasto: ${nombre || 'General'}`,
        icon: 'cash-minus',
        amount: -importe,
      }),
    ),
    ...abonos.map(
      ({ id, fecha, monto }): ActivityItem => ({
        id,
        time: fecha,
        title: monto < 0 ? 'Saldo Devuelto al Cliente' : 'Abono Recibido',
        icon: monto < 0 ? 'cash-refund' : 'cash-plus',
        amount: monto,
      }),
    ),
    ...ordenes.map(({ id, createdAt }): ActivityItem => {
      const { title = '', icon } = documentKinds.taller[place]
      return { id, time: createdAt, title, icon }
    }),
  ].sort((a, b) => b.time - a.time)
