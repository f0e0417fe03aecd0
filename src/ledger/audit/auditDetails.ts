import * as v from 'valibot'
import { parseObject } from '../../lib/json'
import { oddList, oddNumber, oddText } from '../../lib/lenientSchemas'

// Other devices and versions write entries, too: a value of a wrong type is left out, the rest of the entry is shown.
const productChange = v.object({
  nombre: v.fallback(v.string(), ''),
  cantidadAnterior: v.fallback(v.number(), 0),
  cantidadNueva: v.fallback(v.number(), 0),
  diferenciaCantidad: v.fallback(v.number(), 0),
  precioAnterior: oddNumber,
  precioNuevo: oddNumber,
  tipo: v.fallback(v.picklist(['agregado', 'modificado', 'eliminado']), 'modificado'),
})

const fieldChange = v.object({
  campo: v.fallback(v.string(), ''),
  /** What people call the field. */
  etiqueta: oddText,
  valorAnterior: oddText,
  valorNuevo: oddText,
})

const auditDetails = v.object({
  /** One sentence: what was done. */
  resumen: oddText,
  totalAnterior: oddNumber,
  totalNuevo: oddNumber,
  diferenciaTotal: oddNumber,
  unidadesAnterior: oddNumber,
  unidadesNuevo: oddNumber,
  diferenciaUnidades: oddNumber,
  productosModificados: oddList(productChange),
  cambios: oddList(fieldChange),
})

/** What an entry of the audit trail tells about a change. */
export type AuditDetails = v.InferInput<typeof auditDetails>
export type ProductChange = v.InferInput<typeof productChange>
export type FieldChange = v.InferInput<typeof fieldChange>

/** Reads the stored details of an entry. Text that is no JSON object becomes its `resumen`. */
export function readDetails(detalles: string): AuditDetails {
  const details = v.parse(auditDetails, detalles.startsWith('{') ? parseObject(detalles) : {})
  return { ...details, resumen: details.resumen || detalles }
}

/** The details without sums, for users who may not see what the shop pays for its goods. */
export const withoutMoney = ({
  totalAnterior: _,
  totalNuevo: __,
  diferenciaTotal: ___,
  ...details
}: AuditDetails): AuditDetails => ({
  ...details,
  resumen: details.resumen?.replace(/-?\$-?[\d,.]*\d/g, '---'),
})
