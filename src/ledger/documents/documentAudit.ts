import type { Reader } from '../../database'
import { DocumentType, type Movimiento } from '../../database/tables'
import { plainMoney, roundMoney } from '../../lib/money'
import { formatUnits, roundQuantity } from '../../lib/quantities'
import { counted } from '../../lib/text'
import type { AuditDetails } from '../audit/auditDetails'
import { computeMovementProductChanges } from '../audit/movementAudit'
import { nameOfType } from './documentKinds'
import { headerChanges } from './headerChanges'
import { type StoredDocument, withoutComponents } from './readDocument'

/**
 * The sentence of the audit trail for a document that was made or edited. Batches and adjustments have no trail; the
 * steps of a repair tell about its sale, and returns tell what came back.
 */
export const documentSummary = (documento: Movimiento, isNew: boolean): string | undefined =>
  documento.ordenServicioId ? undefined : summary(documento, isNew ? 'registrada' : 'modificada')

/** The same for one that was deleted, whatever it was. */
export const deletionSummary = (documento: Movimiento): string =>
  summary(documento, 'eliminada') ??
  `${nameOfType(documento.tipoMovimiento)} eliminada: Total ${plainMoney(documento.costoTotal)}`

function summary(documento: Movimiento, done: 'registrada' | 'modificada' | 'eliminada') {
  const { tipoMovimiento, costoTotal, unidadesTotales, estadoCompra } = documento
  const sum = `Total ${plainMoney(costoTotal)} (${counted(unidadesTotales, 'item', 'items')})`
  const isNew = done === 'registrada'
  switch (tipoMovimiento) {
    case DocumentType.venta:
      return `Venta ${done}: ${sum}`
    case DocumentType.compra:
      return `Compra ${done} (${estadoCompra}): ${sum}`
    case DocumentType.transferencia:
      return `Transferencia ${isNew ? 'saliente ' : ''}${done}: ${counted(unidadesTotales, 'unidad', 'unidades')}`
    case DocumentType.comprobacion: {
      const difference = `${unidadesTotales < 0 ? '' : '+'}${formatUnits(unidadesTotales)}`
      return `Comprobación ${isNew ? 'de stock ' : ''}${done}: Dif. Neta ${difference}.`
    }
  }
}

/** What the audit trail tells about an edit. */
export async function describeEdit(
  reader: Reader,
  before: StoredDocument,
  after: StoredDocument,
): Promise<AuditDetails> {
  const isStored = new Set(before.lines.map(({ id }) => id))
  // `movidoEn` 0: it only stands in a stock check, and nobody has counted it.
  const linesOf = ({ lines }: StoredDocument) =>
    withoutComponents(lines).filter(({ movidoEn }) => movidoEn !== 0)
  const [old, now] = [before.movimiento, after.movimiento]
  return {
    resumen: documentSummary(now, false),
    totalAnterior: old.costoTotal,
    totalNuevo: now.costoTotal,
    diferenciaTotal: roundMoney(now.costoTotal - old.costoTotal),
    unidadesAnterior: old.unidadesTotales,
    unidadesNuevo: now.unidadesTotales,
    diferenciaUnidades: roundQuantity(now.unidadesTotales - old.unidadesTotales),
    productosModificados: await computeMovementProductChanges(
      reader,
      linesOf(before),
      linesOf(after).map((line) => ({
        existingMpId: isStored.has(line.id) ? line.id : undefined,
        productoId: line.productoId,
        nombreManual: line.nombreManual,
        quantity: line.cantidad,
        price: line.precioUnitario,
      })),
    ),
    cambios: await headerChanges(reader, old, now),
  }
}
