import { and, eq, inArray, not, type SQL, sql } from 'drizzle-orm'
import { db } from '../../database'
import { alive, isOneOf } from '../../database/query/conditions'
import { selectIds } from '../../database/query/selectIds'
import { textMatch } from '../../database/query/textMatch'
import { type OrdenServicio, ordenesServicio } from '../../database/tables'
import { paidInAbonos } from '../../ledger/repairs/repairBalance'
import { DAY } from '../../lib/dates'
import { sortOrdenesPorPrioridad } from '../prioridad'

export interface ListChoices {
  /** The devices in the workshop, or those that have left it. */
  activeTab: 'en_taller' | 'entregados'
  /** Each tab keeps its own filter. */
  filtroEstadoTaller: 'todos' | 'pendiente' | 'en_reparacion' | 'listo'
  filtroGarantia: 'todos' | 'vigente' | 'vencida' | 'cancelados'
  /** What has left the workshop comes newest first in any case. */
  ordenarPor: 'prioridad' | 'recientes'
}

const { id, estado, fechaPrometida, fechaEntrega, diasGarantia } = ordenesServicio

const inStores = (tiendas: readonly string[]) =>
  and(isOneOf(ordenesServicio.tiendaId, tiendas), alive(ordenesServicio))

const hasLeft = inArray(estado, ['entregado', 'cancelado'])

/** `isGarantiaVigente` at this moment. */
const isVigente = sql`(${estado} = 'entregado' and ${diasGarantia} > 0
  and ifnull(${fechaEntrega} + ${diasGarantia} * ${DAY} >= unixepoch() * 1000, 0))`

function isChosen({ activeTab, filtroEstadoTaller, filtroGarantia }: ListChoices): SQL | undefined {
  if (activeTab === 'en_taller') {
    return filtroEstadoTaller === 'todos' ? not(hasLeft) : eq(estado, filtroEstadoTaller)
  }
  return {
    todos: hasLeft,
    vigente: isVigente,
    // One that never had a warranty is listed here too.
    vencida: and(eq(estado, 'entregado'), not(isVigente)),
    cancelados: eq(estado, 'cancelado'),
  }[filtroGarantia]
}

function isFound(search: string): SQL | undefined {
  const match = textMatch(search)
  if (match.isEmpty) return undefined
  const { numeroOrden, clienteNombre, clienteTelefono, tipoEquipo, modelo, numeroSerie, fallaReportada } =
    ordenesServicio
  // Receipts print "#00012".
  const folio = sql`printf('%05d', ${numeroOrden})`
  return match.in([clienteNombre, tipoEquipo, modelo, numeroSerie, fallaReportada, folio], [clienteTelefono])
}

type Urgency = [id: string, estado: OrdenServicio['estado'], fechaPrometida: number | null]

/**
 * The chosen orders of a store, newest first, as one JSON text: their ids, or where the list is sorted by priority an
 * `Urgency` each. `byPriority` tells which, as the result for the last choice stays on the screen while the next is
 * read.
 */
export function queryChosen(tiendas: readonly string[], choices: ListChoices, search: string): SQL<Chosen[]> {
  const byPriority = choices.activeTab === 'en_taller' && choices.ordenarPor === 'prioridad'
  const place = byPriority ? sql`json_array(id, estado, cast(fecha_prometida as integer))` : sql`id`
  return sql`select json_group_array(${place}), ${byPriority ? 1 : 0} from (
    select ${id}, ${estado}, ${fechaPrometida} from ${ordenesServicio}
    where ${and(inStores(tiendas), isChosen(choices), isFound(search))}
    order by created_at desc)`
}
export type Chosen = [places: string, byPriority: number]

/** The ids in the order of the list, as one text. */
export function orderIds([places, byPriority]: Chosen, now: number): string {
  if (!byPriority) return places
  const ordenes = (JSON.parse(places) as Urgency[]).map(([id, estado, fechaPrometida]) => ({
    id,
    estado,
    fechaPrometida,
  }))
  return JSON.stringify(sortOrdenesPorPrioridad(ordenes, now).map(({ id }) => id))
}

/** How many orders of a store are in each state, and how many of them have a warranty in force. */
export const queryCounts = (tiendas: readonly string[]) =>
  db
    .select({ estado, count: sql<number>`count(*)`, vigentes: sql<number>`sum(${isVigente})` })
    .from(ordenesServicio)
    .where(inStores(tiendas))
    .groupBy(estado)

/** The counts on the tabs and filters. An order in an unknown state counts nowhere. */
export function toMetrics(counts: Awaited<ReturnType<typeof queryCounts>>) {
  const of = (estado: OrdenServicio['estado']) => counts.find((row) => row.estado === estado)?.count ?? 0
  return {
    pendientes: of('pendiente'),
    enReparacion: of('en_reparacion'),
    listos: of('listo'),
    cancelados: of('cancelado'),
    garantiasVigentes: counts.reduce((sum, { vigentes }) => sum + vigentes, 0),
    totalEnTaller: of('pendiente') + of('en_reparacion') + of('listo'),
    totalEntregados: of('entregado') + of('cancelado'),
  }
}

const photos = sql`iif(json_valid(${ordenesServicio.fotos}), ${ordenesServicio.fotos}, '[]')`

/** What the cards of some orders show. */
export const queryOrdenes = (ids: string[]) =>
  db
    .select({
      id: ordenesServicio.id,
      numeroOrden: ordenesServicio.numeroOrden,
      estado: ordenesServicio.estado,
      fechaIngreso: ordenesServicio.fechaIngreso,
      fechaPrometida: ordenesServicio.fechaPrometida,
      fechaEntrega: ordenesServicio.fechaEntrega,
      diasGarantia: ordenesServicio.diasGarantia,
      tipoEquipo: ordenesServicio.tipoEquipo,
      modelo: ordenesServicio.modelo,
      color: ordenesServicio.color,
      clienteNombre: ordenesServicio.clienteNombre,
      fallaReportada: ordenesServicio.fallaReportada,
      costoReparacion: ordenesServicio.costoReparacion,
      abono: ordenesServicio.abono,
      paidInAbonos,
      // Only the first photo, as one that waits for the cloud is stored whole.
      foto: sql<string | null>`${photos}->>0`,
      fotoCount: sql<number>`json_array_length(${photos})`,
    })
    .from(ordenesServicio)
    .where(inArray(ordenesServicio.id, sql`(${selectIds(ids)})`))
export type OrdenRow = Awaited<ReturnType<typeof queryOrdenes>>[number]
