import { createUserWithEmailAndPassword, signInWithEmailAndPassword } from 'firebase/auth'
import { write } from '../src/database'
import type { Driver } from '../src/database/file/driver'
import { newRecord } from '../src/database/records/newRecord'
import { DocumentType, movimientoHistorial, movimientoProductos, movimientos } from '../src/database/tables'
import { auth } from '../src/session/firebase/firebase'
import { openDataSet } from '../src/session/sync/dataSet/dataSet'
import { observeSyncChanges, sync } from '../src/session/sync/run/sync'
import { attach } from './bareForm'

const account = ['ana@correo.mx', 'secreto'] as const
let owner = ''

/** One phone of a shop, which watches for what the others do. */
export async function openPhone(driver: Driver) {
  const { user } = await signInWithEmailAndPassword(auth, ...account).catch(() =>
    createUserWithEmailAndPassword(auth, ...account),
  )
  owner = user.uid
  await attach(driver)
  await openDataSet(owner)
  observeSyncChanges(owner, () => {})
  await sync(owner)
}

export const pass = () => sync(owner)

/** A sale of two products, as the app leaves it. */
export async function sell() {
  const sale = newRecord(owner)
  await write('sell', async (tx) => {
    await tx.insert(movimientos).values({
      ...sale,
      tiendaId: 'centro',
      tipoMovimiento: DocumentType.venta,
      fecha: sale.createdAt,
      metodoPago: 'efectivo',
      estadoCompra: '',
      costoTotal: 20,
      unidadesTotales: 2,
    })
    for (const productoId of ['cafe', 'taza']) {
      const line = { movimientoId: sale.id, productoId, cantidad: 1, precioUnitario: 10 }
      await tx.insert(movimientoProductos).values({ ...newRecord(owner), ...line })
    }
    const entry = { movimientoId: sale.id, tipoAccion: 'Creación', fecha: sale.createdAt } as const
    await tx
      .insert(movimientoHistorial)
      .values({ ...newRecord(owner), ...entry, usuarioId: owner, usuarioNombre: 'Ana', detalles: '' })
  })
  await pass()
}
