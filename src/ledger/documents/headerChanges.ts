import { eq } from 'drizzle-orm'
import type { Reader } from '../../database'
import { clientes, DocumentType, type Movimiento, proveedores, tiendas } from '../../database/tables'
import { formatDateTime } from '../../lib/dates'
import type { FieldChange } from '../audit/auditDetails'
import { methodName } from './methodName'

type Party = typeof clientes | typeof proveedores | typeof tiendas

/** The changes of payment method, date, customer and supplier for the audit trail: they can move money to another till or day. */
export async function headerChanges(
  reader: Reader,
  before: Movimiento,
  after: Movimiento,
): Promise<FieldChange[]> {
  const changes: FieldChange[] = []
  const note = async <Campo extends 'metodoPago' | 'fecha' | 'clienteId' | 'proveedorId'>(
    campo: Campo,
    etiqueta: string,
    inWords: (value: Movimiento[Campo]) => string | Promise<string>,
  ) => {
    if ((before[campo] || null) === (after[campo] || null)) return
    const [valorAnterior, valorNuevo] = [await inWords(before[campo]), await inWords(after[campo])]
    changes.push({ campo, etiqueta, valorAnterior, valorNuevo })
  }
  const nameIn = (table: Party) => async (id: string | null) => {
    const party =
      id && (await reader.select({ nombre: table.nombre }).from(table).where(eq(table.id, id)).get())
    return party ? party.nombre : ''
  }
  await note('metodoPago', 'Método de pago', methodName)
  await note('fecha', 'Fecha', formatDateTime)
  if (after.tipoMovimiento === DocumentType.transferencia) {
    await note('clienteId', 'Tienda de destino', nameIn(tiendas))
  } else {
    await note('clienteId', 'Cliente', nameIn(clientes))
    await note('proveedorId', 'Proveedor', nameIn(proveedores))
  }
  return changes
}
