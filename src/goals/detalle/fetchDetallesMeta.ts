import { sql } from 'drizzle-orm'
import type { Reader } from '../../database'
import { selectIds } from '../../database/query/selectIds'
import { DocumentType, type MetaVenta } from '../../database/tables'
import { incomeIn } from '../../ledger/periods/income'
import { queryUsuarios } from '../../ledger/periods/sellers'
import { filteredLines, scopeOf, whereFiltered } from '../progress'

/** A sale, instalment or return that a goal counts. */
export interface RegistroMeta {
  id: string
  fecha: number
  metodoPago: string
  /** What it adds; below 0 what was paid back. */
  monto: number
  numeroDocumento: number | null
  creadoPorNombre: string | null
  clienteId: string | null
}

/** The records behind the figures of a goal, the newest first. */
export interface DetallesMeta {
  ventas: RegistroMeta[]
  abonos: RegistroMeta[]
  devoluciones: RegistroMeta[]
  /** Only of a goal in units that is for some goods. */
  unidadesDetalle: { id: string; nombre: string; cantidad: number }[]
}

type Row = [
  id: string,
  kind: string,
  monto: number,
  fecha: number,
  metodoPago: string,
  numeroDocumento: number | null,
  creadoPorNombre: string | null,
  clienteId: string | null,
]

/** `tiendaIds`: the stores whose sales the user may see; without them he may see all. */
export async function fetchDetallesMeta(
  reader: Reader,
  meta: MetaVenta,
  tiendaIds?: readonly string[],
): Promise<DetallesMeta> {
  const income = incomeIn(scopeOf(meta, await queryUsuarios(meta.userId, reader)))
  // A goal in sales or units counts a repair with its first instalment: there the sale is listed, not the money.
  const counted = meta.tipoObjetivo === 'monto' ? sql`null` : sql`ingresos.venta`
  const rows = await reader.values<Row>(sql`${income}
    select ingresos.id, iif(${counted} is null, kind, ${DocumentType.venta}),
      iif(${counted} is null, amount, m.costo_total),
      ifnull(a.fecha, m.fecha), ifnull(a.metodo_pago, m.metodo_pago),
      m.numero_documento, m.creado_por_nombre, m.cliente_id
    from ingresos left join movimientos m on m.id = ifnull(${counted}, ingresos.id)
      left join abonos a on a.id = ingresos.id
    ${tiendaIds ? sql`where m.tienda_id in (${selectIds(tiendaIds)})` : sql``}
    order by 4 desc`)
  const of = (wanted: string) =>
    rows
      .filter(([, kind]) => kind === wanted)
      .map(
        ([id, , monto, fecha, metodoPago, numeroDocumento, creadoPorNombre, clienteId]): RegistroMeta => ({
          id,
          monto,
          fecha,
          metodoPago,
          numeroDocumento,
          creadoPorNombre,
          clienteId,
        }),
      )
  const filter = meta.tipoObjetivo === 'unidades' ? whereFiltered(meta) : undefined
  const lines = filter
    ? await reader.values<[id: string, nombre: string, cantidad: number]>(
        sql`${income} select l.id, coalesce(nullif(l.nombre_manual, ''), p.nombre, s.nombre), l.cantidad from ${filteredLines(filter)}`,
      )
    : []
  return {
    ventas: of(DocumentType.venta),
    abonos: of('Abono'),
    devoluciones: of(DocumentType.devolucion),
    unidadesDetalle: lines.map(([id, nombre, cantidad]) => ({ id, nombre, cantidad })),
  }
}
