import * as v from 'valibot'
import { parseObject } from '../../lib/json'

// Entries come from other devices too, and one odd value must not hide a whole trail.
const text = v.fallback(v.optional(v.string()), undefined)
const number = v.fallback(v.optional(v.number()), undefined)
const list = <Item extends v.GenericSchema>(item: Item) => v.fallback(v.optional(v.array(item)), undefined)

const productChange = v.object({
  nombre: v.fallback(v.string(), ''),
  cantidadAnterior: v.fallback(v.number(), 0),
  cantidadNueva: v.fallback(v.number(), 0),
  diferenciaCantidad: v.fallback(v.number(), 0),
  precioAnterior: number,
  precioNuevo: number,
  tipo: v.fallback(v.picklist(['agregado', 'modificado', 'eliminado']), 'modificado'),
})

const fieldChange = v.object({
  campo: v.fallback(v.string(), ''),
  /** What people call the field. */
  etiqueta: text,
  valorAnterior: text,
  valorNuevo: text,
})

const auditDetails = v.object({
  /** One sentence: what was done. */
  resumen: text,
  totalAnterior: number,
  totalNuevo: number,
  diferenciaTotal: number,
  unidadesAnterior: number,
  unidadesNuevo: number,
  diferenciaUnidades: number,
  productosModificados: list(productChange),
  cambios: list(fieldChange),
})

/** What an entry of the audit trail tells about a change. */
export type AuditDetails = v.InferInput<typeof auditDetails>
export type ProductChange = v.InferInput<typeof productChange>

/** The details of a stored entry. What is not a record is a sentence. */
export function readDetails(detalles: string): AuditDetails {
  const details = v.parse(auditDetails, detalles.startsWith('{') ? parseObject(detalles) : {})
  return { ...details, resumen: details.resumen || detalles }
}
