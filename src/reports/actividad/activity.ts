import { type Abono, type Gasto, isTallerMovement, type Movimiento } from '../../database/tables'
import type { IconName } from '../../ui'

/** Something that happened in a store, for the home page and the history. */
export interface ActivityItem {
  id: string
  title: string
  time: number
  icon: IconName
  /** Above 0 money that came in, below 0 money that went out. Workshop documents show none. */
  amount?: number
  /** The amount is what counted goods are worth: no money came or went. */
  isValue?: boolean
  /** The amount tells what the shop pays for its goods. */
  isCost?: boolean
}

/** How a type of document is shown. */
export interface ActivityLook {
  title: string
  icon: IconName
  /** Which way the money goes; `total`: the total itself says it. */
  money: 'in' | 'out' | 'total' | 'none'
  isCost?: boolean
}

type ActivityDocument = Pick<
  Movimiento,
  'id' | 'fecha' | 'tipoMovimiento' | 'costoTotal' | 'comentarios' | 'ordenServicioId'
>

export interface ActivityRecords {
  documents: ActivityDocument[]
  gastos: Pick<Gasto, 'id' | 'fecha' | 'nombre' | 'importe'>[]
  abonos: Pick<Abono, 'id' | 'fecha' | 'monto'>[]
}

type LookOf = (tipoMovimiento: string) => ActivityLook

function documentItem(documento: ActivityDocument, lookOf: LookOf): ActivityItem {
  const { id, fecha: time, tipoMovimiento, costoTotal } = documento
  if (isTallerMovement(documento)) return { id, time, title: 'Recibo de Taller', icon: 'tools' }
  const { title, icon, money, isCost } = lookOf(tipoMovimiento)
  const amounts = {
    in: Math.abs(costoTotal),
    out: -Math.abs(costoTotal),
    total: costoTotal,
    none: costoTotal,
  }
  return { id, time, title, icon, amount: amounts[money], isValue: money === 'none', isCost }
}

/** What happened, newest first. */
export const toActivity = ({ documents, gastos, abonos }: ActivityRecords, lookOf: LookOf): ActivityItem[] =>
  [
    ...documents.map((documento) => documentItem(documento, lookOf)),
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
        title: 'Abono Recibido',
        icon: 'cash-plus',
        amount: monto,
      }),
    ),
  ].sort((a, b) => b.time - a.time)
