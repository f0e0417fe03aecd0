import {
  DocumentType,
  isPaidFromCaja,
  type PaymentInstrument,
  paymentInstrument,
  refundInfo,
} from '../../database/tables'
import { sumMoney } from '../../lib/money'

const { venta, compra, devolucion } = DocumentType

/** What moves money: documents by their type, instalments, expenses, and what was put in or taken out by hand. */
export type MoneyKind =
  typeof venta | typeof compra | typeof devolucion | 'Abono' | 'Gasto' | 'ingreso' | 'egreso'

/** A record that moves money, or several alike with the sum of their amounts. Returns come one by one. */
export interface MoneyRecord {
  kind: MoneyKind
  metodoPago: string
  /** On a return its refund, see `refundInfo`. */
  estadoCompra: string
  amount: number
  count: number
}

/** What the money of a shift came from, or went to. */
export type ShiftPart = 'ventas' | 'abonos' | 'devoluciones' | 'compras' | 'gastos' | 'ingresos' | 'egresos'

export interface TillEntry {
  part: ShiftPart
  instrument: PaymentInstrument
  /** Below 0 when money goes out. */
  amount: number
}

/** What a record adds to its shift; nothing when it was paid by other means, from elsewhere, or later. */
export function tillEntry({ kind, metodoPago, estadoCompra, amount }: MoneyRecord): TillEntry | undefined {
  const cash = (part: ShiftPart, amount: number): TillEntry => ({ part, instrument: 'efectivo', amount })
  const paid = (part: ShiftPart, amount: number): TillEntry | undefined => {
    const instrument = paymentInstrument({ metodoPago, tipoMovimiento: kind === venta ? venta : undefined })
    return instrument && { part, instrument, amount }
  }
  switch (kind) {
    case venta:
      return paid('ventas', amount)
    case 'Abono':
      return paid('abonos', amount)
    case devolucion: {
      const { montoReembolsado, descontarCaja } = refundInfo({ estadoCompra, costoTotal: amount })
      if (!descontarCaja || !amount) return undefined
      // Below 0 the customer got money back, above 0 he paid for what he took instead.
      return paid('devoluciones', amount < 0 ? -montoReembolsado : amount)
    }
    case compra:
      return isPaidFromCaja({ metodoPago }) ? cash('compras', -amount) : undefined
    case 'Gasto':
      return cash('gastos', -amount)
    case 'ingreso':
      return cash('ingresos', amount)
    case 'egreso':
      return cash('egresos', -amount)
  }
}

interface PartTotal {
  amount: number
  /** How many records it adds up. */
  count: number
}

/** The money of a shift by how it was paid, without the float, and what it consists of. */
export interface ShiftMoney extends Record<PaymentInstrument, number> {
  parts: Record<ShiftPart, Record<PaymentInstrument, PartTotal>>
}

export function sumShift(records: MoneyRecord[]): ShiftMoney {
  const none = () => ({ amount: 0, count: 0 })
  const part = () => ({ efectivo: none(), tarjeta: none(), transferencia: none() })
  const money: ShiftMoney = {
    efectivo: 0,
    tarjeta: 0,
    transferencia: 0,
    parts: {
      ventas: part(),
      abonos: part(),
      devoluciones: part(),
      compras: part(),
      gastos: part(),
      ingresos: part(),
      egresos: part(),
    },
  }
  for (const record of records) {
    const entry = tillEntry(record)
    if (!entry) continue
    const total = money.parts[entry.part][entry.instrument]
    total.amount = sumMoney([total.amount, entry.amount])
    total.count += record.count
    money[entry.instrument] = sumMoney([money[entry.instrument], entry.amount])
  }
  return money
}
