import { eq, sql } from 'drizzle-orm'
import { write } from '../src/database'
import { newRecord } from '../src/database/records/newRecord'
import { clientes, DocumentType, movimientos } from '../src/database/tables'
import { listedTypes, queryDocuments } from '../src/documents/lista/documentosQueries'
import { type Permissions, PROFILE_PERMISSIONS } from '../src/session/business/permissions'
import { compareRead, type Measurement } from './compare'
import { STORES } from './data'

const CUSTOMERS = 2000
const tiendaId = STORES[0]!
const types = listedTypes(Object.fromEntries(PROFILE_PERMISSIONS.map((name) => [name, true])) as Permissions)

/** Reads in plain SQL what the cards show: customer, destination, payments, returns and the state of the repair. */
const PAGE = `select m.id, m.tipo_movimiento, m.numero_documento, m.fecha, m.metodo_pago, m.estado_compra,
    m.costo_total, m.unidades_totales, m.orden_servicio_id, m.comentarios,
    ifnull((select nombre from tiendas where id = m.cliente_id), ifnull(c.nombre, p.nombre)),
    (select sum(monto) from abonos where movimiento_id = m.id and is_deleted = 0),
    (select sum(d.costo_total) from movimiento_productos sold
      join movimiento_productos back on back.parent_id = sold.id join movimientos d on d.id = back.movimiento_id
      where sold.movimiento_id = m.id and m.metodo_pago = 'credito'),
    (select estado from ordenes_servicio where id = m.orden_servicio_id or movimiento_id = m.id),
    (select usuario_nombre from movimiento_historial where m.is_deleted and movimiento_id = m.id)
  from movimientos m indexed by movimientos_tienda_id_fecha
  left join clientes c on c.id = m.cliente_id left join proveedores p on p.id = m.proveedor_id
  where m.tienda_id = ?1`
const NEWEST = 'order by m.fecha desc limit 50'

/** Every sale gets its customer, and each twentieth is on credit. */
const addCustomers = () =>
  write('customers', async (tx) => {
    await tx.upsert(
      clientes,
      Array.from({ length: CUSTOMERS }, (_, index) => ({
        ...newRecord('lupita'),
        id: `c${index}`,
        nombre: `Rosa Elena Cruz ${index}`,
        telefono: null,
        direccion: null,
        email: null,
        comentarios: null,
      })),
    )
    await tx
      .update(movimientos)
      .set({
        clienteId: sql`'c' || (numero_documento * 7 % ${CUSTOMERS})`,
        metodoPago: sql`iif(numero_documento % 20 = 19, 'credito', 'efectivo')`,
      })
      .where(eq(movimientos.tipoMovimiento, DocumentType.venta))
  })

const search = (text: string) =>
  compareRead(
    `  Searched for "${text}"`,
    () => queryDocuments({ tiendaId, types, search: text }).limit(50),
    `${PAGE} and (m.cliente_id in (select id from clientes where nombre like ?2)
      or m.proveedor_id in (select id from proveedores where nombre like ?2)) ${NEWEST}`,
    [tiendaId, `%${text}%`],
  )

export const documents: Measurement[] = [
  async (driver) => {
    await addCustomers()
    return compareRead(
      'First page of 40,000 documents with customers',
      () => queryDocuments({ tiendaId, types, search: '' }).limit(50),
      `${PAGE} ${NEWEST}`,
      [tiendaId],
    )(driver)
  },
  search('rosa'),
  search('cruz 1234'),
]
