import type { OrdenServicio } from '../../database/tables'
import { plainMoney, sumMoney } from '../../lib/money'

/** How notes and audit trail name a cancellation: a delivered device comes back, any other repair is given up. */
export const wordsOf = ({ estado }: Pick<OrdenServicio, 'estado'>) =>
  estado === 'entregado'
    ? {
        tag: 'DEVOLUCIÓN',
        usual: 'Devolución de equipo',
        paid: 'Total cobrado',
        summary: 'Devolución de orden.',
      }
    : {
        tag: 'CANCELACIÓN',
        usual: 'No reparable / Cancelado por el cliente',
        paid: 'Anticipo previo',
        summary: 'Orden cancelada.',
      }

interface Facts {
  now: number
  motivo: string
  /** What was paid before. */
  abono: number
  reembolso: number
  /** How it was paid back, and out of what. */
  medio: string
  retenido: number
}

/**
 * The paragraph that a cancelled order gets in its notes. No page edits these notes, so `readNota` can read it back.
 */
export function writeNota(before: Pick<OrdenServicio, 'estado'>, facts: Facts): string {
  const { tag, paid } = wordsOf(before)
  return [
    `[${tag}] Fecha: ${new Date(facts.now).toLocaleString('es-ES')}`,
    `Motivo: ${facts.motivo}`,
    ...(facts.abono > 0
      ? [
          `${paid}: ${plainMoney(facts.abono)}`,
          `Reembolsado: ${plainMoney(facts.reembolso)} (${facts.medio})`,
          `Retenido: ${plainMoney(facts.retenido)}`,
        ]
      : []),
  ].join(' | ')
}

const NOTA =
  /\[(?:CANCELACIÓN|DEVOLUCIÓN)\] Fecha: [^|]* \| Motivo: (.*?)(?: \| (?:Anticipo previo|Total cobrado): \$[\d.]+ \| Reembolsado: \$([\d.]+) .*)?$/s

const USUAL = (['entregado', 'pendiente'] as const).map((estado) => wordsOf({ estado }).usual)

/** Why an order was cancelled, if somebody has typed that, and what the customer got back. */
export function readNota({ notasTecnicas }: Pick<OrdenServicio, 'notasTecnicas'>) {
  const [, motivo = '', reembolso = '0'] = notasTecnicas?.match(NOTA) ?? []
  return { motivo: USUAL.includes(motivo) ? '' : motivo, reembolso: Number(reembolso) }
}

/** What the customer of a repair got back: for parts that he returned, see `refundedOn`, and when it was cancelled. */
export const paidBackOf = (
  orden: Pick<OrdenServicio, 'estado' | 'notasTecnicas'>,
  refundedForParts: number,
): number =>
  orden.estado === 'cancelado' ? sumMoney([refundedForParts, readNota(orden).reembolso]) : refundedForParts
