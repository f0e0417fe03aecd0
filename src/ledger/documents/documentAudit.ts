import { DocumentType, type Movimiento } from '../../database/tables'

type Summarized = Pick<Movimiento, 'tipoMovimiento' | 'costoTotal' | 'unidadesTotales' | 'estadoCompra'>

/**
 * The sentence of the audit trail for a document that was made or edited. Batches and adjustments have no trail; the
 * steps of a repair tell about its sale, and returns tell what came back.
 */
export function documentSummary(documento: Summarized, isNew: boolean): string | undefined {
  const { tipoMovimiento, costoTotal, unidadesTotales, estadoCompra } = documento
  const sum = `Total $${costoTotal.toFixed(2)} (${unidadesTotales} items)`
  switch (tipoMovimiento) {
    case DocumentType.venta:
      return `Venta ${isNew ? 'registrada' : 'modificada'}: ${sum}`
    case DocumentType.compra:
      return `Compra ${isNew ? 'registrada' : 'modificada'} (${estadoCompra}): ${sum}`
    case DocumentType.transferencia:
      return `Transferencia ${isNew ? 'saliente registrada' : 'modificada'}: ${unidadesTotales} unidades`
    case DocumentType.comprobacion: {
      const difference = `${unidadesTotales < 0 ? '' : '+'}${unidadesTotales}`
      return `Comprobación ${isNew ? 'de stock registrada' : 'modificada'}: Dif. Neta ${difference} uds.`
    }
  }
}
