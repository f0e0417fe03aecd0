import type { Tx } from '../../database'
import { refundInfo } from '../../database/tables'
import { sumMoney } from '../../lib/money'
import { sumQuantities } from '../../lib/quantities'
import type { LoadedDocument, LoadedLine } from '../documents/readDocument'
import { isPartOf } from '../documents/returnedGoods'
import { updateDocument } from '../documents/updateDocument'

/** What the lines of a return are worth. */
const sumOfLines = (lines: readonly LoadedLine[]) =>
  sumMoney(lines.map(({ cantidad, precioUnitario }) => cantidad * precioUnitario))

/**
 * Changes the lines of a return of which another phone has noted a part, too, and with them what it has paid back and taken
 * off a debt. `lines` are those of `loaded` in the same order; without pieces they go.
 */
export async function correctReturn(
  tx: Tx,
  loaded: LoadedDocument,
  lines: readonly LoadedLine[],
): Promise<void> {
  const { movimiento } = loaded
  const { descontadoDeDeuda: deducted } = movimiento
  const less = sumMoney([sumOfLines(loaded.lines), -sumOfLines(lines)])
  // The components of a kit come with it.
  const fewer = loaded.lines.map((line, index) =>
    loaded.lines.some((kit) => isPartOf(line, kit)) ? 0 : line.cantidad - lines[index]!.cantidad,
  )
  const costoTotal = sumMoney([movimiento.costoTotal, less])
  const refund = refundInfo(movimiento)
  // No more than was paid back before: the rest of the value has lowered the debt of a payment plan.
  const montoReembolsado = Math.min(refund.montoReembolsado, Math.max(0, -costoTotal))
  await updateDocument(tx, movimiento.id, {
    loaded,
    lines: lines.filter(({ cantidad }) => cantidad > 0),
    costoTotal,
    unidadesTotales: sumQuantities([movimiento.unidadesTotales, ...fewer.map((pieces) => -pieces)]),
    estadoCompra: JSON.stringify({ ...refund, montoReembolsado }),
    descontadoDeDeuda: deducted && Math.max(0, sumMoney([deducted, -less])),
    audit: { resumen: 'Devolución corregida: una parte ya se había registrado en otro dispositivo.' },
  })
}
