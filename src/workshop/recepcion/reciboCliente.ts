import { eq } from 'drizzle-orm'
import type { Tx } from '../../database'
import { ownedBy, sameEverywhere } from '../../database/query/conditions'
import { newRecord } from '../../database/records/newRecord'
import { clientes } from '../../database/tables'
import { localPhone } from '../../lib/phone'
import { isSameName } from '../../lib/text'
import type { ReciboForm } from './reciboForm'

/** The fewest digits by which a phone number tells two people apart. */
const SHORTEST = 7

interface Person {
  clienteNombre: string
  clienteTelefono: string | null
}

/**
 * The id of the customer with this name and phone number; a new one if there is none. The number decides. Two people
 * may have the same name, so the name alone counts only where one of the two numbers is missing.
 */
export async function findOrCreateCliente(tx: Tx, ownerId: string, person: Person): Promise<string> {
  const nombre = person.clienteNombre
  const telefono = person.clienteTelefono ?? ''
  const known = await tx
    .select({ id: clientes.id, nombre: clientes.nombre, telefono: clientes.telefono })
    .from(clientes)
    .where(ownedBy(clientes, ownerId))
    .orderBy(sameEverywhere(clientes))
  const cliente =
    known.find((other) => telefono.length >= SHORTEST && localPhone(other.telefono ?? '') === telefono) ??
    known.find(
      (other) =>
        isSameName(other.nombre, nombre) && (!telefono || !other.telefono || other.telefono === telefono),
    )
  if (!cliente) {
    const record = { ...newRecord(ownerId), nombre, telefono }
    await tx.insert(clientes).values(record)
    return record.id
  }
  if (telefono && !cliente.telefono) {
    await tx.update(clientes).set({ telefono }).where(eq(clientes.id, cliente.id))
  }
  return cliente.id
}

/**
 * The telephone for a new order. A customer who was chosen, and whose number nobody has typed, has the one of now: it may have
 * been corrected on another phone while the order was filled in.
 */
export async function telefonoOf(
  tx: Tx,
  { clienteId, clienteTelefono, telefonoElegido }: ReciboForm,
  typed: string | null,
): Promise<string | null> {
  if (!clienteId || clienteTelefono !== telefonoElegido) return typed
  const [cliente] = await tx
    .select({ telefono: clientes.telefono })
    .from(clientes)
    .where(eq(clientes.id, clienteId))
  return cliente?.telefono || typed
}
