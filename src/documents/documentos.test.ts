import { db, write } from '../database'
import { alive } from '../database/query/conditions'
import { movimientos, ordenesServicio, perfiles } from '../database/tables'
import { saveOrden } from '../database/testing/testShop'
import { create, linesOf, stockIn } from '../ledger/documents/testDocuments'
import { type Permissions, PROFILE_PERMISSIONS } from '../session/business/permissions'
import { openCounter, signIn } from '../session/testCounter'
import { useDialogs } from '../ui/windows/dialogs'
import { handleDeleteMovimiento } from './handleDeleteMovimiento'
import { listedTypes, queryDocuments } from './lista/documentosQueries'

const all = Object.fromEntries(PROFILE_PERMISSIONS.map((name) => [name, true])) as Permissions

/** Answers the dialogs that come up, and tells what they said. */
async function answer(asked: Promise<boolean>, label: string) {
  const said: string[] = []
  const stop = useDialogs.subscribe(({ queue: [notice] }) => {
    if (!notice) return
    said.push(notice.message ?? '')
    queueMicrotask(() =>
      notice.answer(notice.actions.find((action) => action.label === label) ?? notice.actions[0]!),
    )
  })
  const isGone = await asked
  stop()
  return { isGone, said }
}

beforeEach(async () => {
  await openCounter()
  signIn('ana')
})

const lines = [{ productoId: 'cafe', cantidad: 2, precioUnitario: 75 }]
const list = (search = '', permissions = all) =>
  queryDocuments({ tiendaId: 'centro', types: listedTypes(permissions), search })

it('lists what the user may see, and finds it by who is named', async () => {
  const venta = await create({ tipoMovimiento: 'Venta', metodoPago: 'credito', clienteId: 'olga', lines })
  await create({ tipoMovimiento: 'Compra', metodoPago: 'caja', estadoCompra: 'Completado', lines })
  await create({ tipoMovimiento: 'Transferencia', clienteId: 'norte', lines })
  expect(await list()).toHaveLength(3)
  expect(await list('OLG')).toMatchObject([{ id: venta.id, party: 'Olga', costoTotal: 150 }])
  expect(await list('', { ...all, ventas_ver: false, transferencias_ver: false })).toHaveLength(1)
  // A return takes both rights, or profiles that forbid sales would show it.
  expect(listedTypes({ ...all, devoluciones_ver: false })).not.toContain('Devolución')
  expect(listedTypes({ ...all, ventas_ver: false })).not.toContain('Devolución')
  expect((await list()).map(({ party }) => party)).toContain('norte')
})

it('deletes a document, but no sale that has come back or belongs to a repair', async () => {
  const venta = await create({ tipoMovimiento: 'Venta', metodoPago: 'efectivo', lines })
  const [line] = await linesOf(venta.id)
  const devolucion = await create({
    tipoMovimiento: 'Devolución',
    metodoPago: 'efectivo',
    costoTotal: -75,
    audit: { resumen: 'Devolución' },
    lines: [{ ...lines[0]!, cantidad: 1, parentId: line!.id, nombreManual: 'devolucion_vendible' }],
  })
  // It isn't asked about before, as if its pieces were to come.
  expect((await answer(handleDeleteMovimiento(venta), 'Eliminar')).said).toEqual([
    expect.stringContaining('Elimina primero la devolución #000500'),
  ])
  expect(await answer(handleDeleteMovimiento(devolucion), 'Eliminar')).toMatchObject({ isGone: true })
  expect(await answer(handleDeleteMovimiento(venta), 'Eliminar')).toMatchObject({ isGone: true })
  expect([await stockIn('cafe'), await db.$count(movimientos, alive(movimientos))]).toEqual([0, 0])
  // Their numbers aren't simply missing.
  expect((await list()).map(({ eliminadoPor }) => eliminadoPor)).toEqual(['ana', 'ana'])

  // Nor in the other store of a transfer, where goods are gone too.
  const transferencia = await create({ tipoMovimiento: 'Transferencia', clienteId: 'norte', lines })
  await answer(handleDeleteMovimiento(transferencia), 'Eliminar')
  expect(await queryDocuments({ tiendaId: 'norte', types: listedTypes(all), search: '' })).toMatchObject([
    { numeroDocumento: transferencia.numeroDocumento, eliminadoPor: 'ana' },
  ])

  // A wrong batch gives back what it used up.
  const batch = await create({
    tipoMovimiento: 'Fabricación',
    lines: [
      { ...lines[0]!, cantidad: -3 },
      { ...lines[0]!, productoId: 'taza' },
    ],
  })
  expect((await list())[0]).toMatchObject({ id: batch.id, unidadesTotales: 2 })
  await answer(handleDeleteMovimiento(batch), 'Eliminar')
  expect(await stockIn('cafe')).toBe(0)

  await saveOrden('orden')
  const repair = { ...venta, ordenServicioId: 'orden' }
  expect((await answer(handleDeleteMovimiento(repair), 'Eliminar')).said[0]).toContain(
    'cancélala en su orden',
  )
  await write('test', (tx) => tx.delete(ordenesServicio))
  expect((await answer(handleDeleteMovimiento(repair), 'Cancelar')).said[0]).toContain('¿Estás seguro')

  // Who may not is told so before he is asked.
  signIn('beto')
  await write('test', (tx) => tx.update(perfiles).set({ ventasEliminar: false }))
  expect((await answer(handleDeleteMovimiento(repair), 'Eliminar')).said).toEqual([
    'No tienes permisos para eliminar este tipo de movimiento.',
  ])
})
