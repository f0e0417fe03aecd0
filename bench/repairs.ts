import { db, write } from '../src/database'
import type { Driver } from '../src/database/file/driver'
import { newRecord } from '../src/database/records/newRecord'
import { ordenesServicio } from '../src/database/tables'
import {
  type Chosen,
  orderIds,
  queryChosen,
  queryCounts,
  queryOrdenes,
} from '../src/workshop/lista/ordenesQueries'
import { compare, type Measurement } from './compare'
import { END, STORES } from './data'

const ORDERS = 20_000
/** How many cards the list reads together. */
const SHOWN = 50
const tiendaId = STORES[0]!
const HOUR = 3_600_000

/** Each tenth device is still in the workshop. */
const receiveDevices = () =>
  write('orders', (tx) =>
    tx.upsert(
      ordenesServicio,
      Array.from({ length: ORDERS }, (_, index) => {
        const fechaIngreso = END - (ORDERS - index) * HOUR
        const isOpen = index % 10 === 0
        return {
          ...newRecord('lupita', fechaIngreso),
          numeroOrden: index + 1,
          tiendaId,
          fechaIngreso,
          fechaPrometida: fechaIngreso + 48 * HOUR,
          clienteId: null,
          clienteNombre: `Rosa Elena Cruz ${index % 2000}`,
          clienteTelefono: '3312345678',
          tipoEquipo: 'Celular',
          modelo: `Moto G${index % 50}`,
          color: 'Negro',
          numeroSerie: `35${index}`,
          accesorios: 'Cargador, Funda / Case',
          tipoBloqueo: 'pin',
          credencialBloqueo: '1234',
          fallaReportada: 'No carga y la pantalla parpadea',
          observaciones: 'Tapa trasera rayada',
          fotos: '["https://example.com/foto.jpg"]',
          fotosPurgadas: false,
          notasTecnicas: null,
          costoReparacion: 800,
          abono: 200,
          saldoPendiente: 600,
          metodoPagoAbono: 'Efectivo',
          movimientoId: null,
          estado: isOpen ? 'en_reparacion' : 'entregado',
          diasGarantia: 30,
          fechaEntrega: isOpen ? null : fechaIngreso + 24 * HOUR,
          reingresoSinGarantia: null,
          pagadoAntes: null,
          reembolsadoAntes: null,
          creadoPorNombre: null,
          creadoPorId: null,
          editadoPorNombre: null,
          editadoPorId: null,
          fechaEdicion: null,
        }
      }),
    ),
  )

const choices = {
  activeTab: 'en_taller',
  filtroEstadoTaller: 'todos',
  filtroGarantia: 'todos',
  ordenarPor: 'prioridad',
} as const

/** Reads what the list needs when it opens: the ids of all its repairs, and its first cards. */
async function open(text = '') {
  const [chosen] = await db.values<Chosen>(queryChosen([tiendaId], choices, text))
  await queryCounts([tiendaId])
  return queryOrdenes(JSON.parse(orderIds(chosen!, Date.now())).slice(0, SHOWN))
}

/** Reads the ids and the first cards in plain SQL, without the app's rules. */
async function openBare(driver: Driver, text = '') {
  const columns =
    'numero_orden cliente_nombre cliente_telefono tipo_equipo modelo numero_serie falla_reportada'
  const isFound =
    text &&
    `and (${columns
      .split(' ')
      .map((column) => `${column} like ?1`)
      .join(' or ')})`
  const found = `from ordenes_servicio where tienda_id = '${tiendaId}' and is_deleted = 0 ${isFound}
    order by created_at desc`
  const params = text ? [`%${text}%`] : []
  const [row] = await driver.all(`select json_group_array(id) from (select id ${found})`, params)
  const ids = JSON.stringify(JSON.parse(row![0] as string).slice(0, SHOWN))
  return driver.all('select * from ordenes_servicio where id in (select value from json_each(?))', [ids])
}

const searching =
  (text: string): Measurement =>
  (driver) =>
    compare(`  "${text}" typed`, {
      form: { run: () => open(text) },
      bare: { run: () => openBare(driver, text) },
      limit: 2,
      rounds: 50,
    })

export const repairs: Measurement[] = [
  async (driver) => {
    await receiveDevices()
    return compare('Workshop with 20,000 orders, first cards', {
      form: { run: () => open() },
      bare: { run: () => openBare(driver) },
      limit: 2,
      rounds: 50,
    })
  },
  searching('cruz 1234'),
  searching('15000'),
]
