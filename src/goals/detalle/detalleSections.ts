import { formatDate } from '../../lib/dates'
import { formatMoney, sumMoney } from '../../lib/money'
import { roundQuantity } from '../../lib/quantities'
import type { ColorName } from '../../ui'
import type { DetallesMeta, RegistroMeta } from './fetchDetallesMeta'

/** A record as the sheet lists it. */
export interface DetalleRow {
  id: string
  title: string
  subtitle?: string
  value: string
  color?: ColorName
}

const sumOf = (rows: RegistroMeta[]) => formatMoney(Math.abs(sumMoney(rows.map(({ monto }) => monto))))

const folio = ({ numeroDocumento, creadoPorNombre }: RegistroMeta, none: string) =>
  [numeroDocumento ? `#${numeroDocumento}` : none, creadoPorNombre].filter(Boolean).join(' · ')

/** All that a goal counts, below headings with their sums. Kinds of which there are none have no heading. */
export function detalleSections({ ventas, abonos, devoluciones, unidadesDetalle }: DetallesMeta) {
  const refunds = devoluciones.filter(({ monto }) => monto <= 0)
  const exchanges = devoluciones.filter(({ monto }) => monto > 0)
  const returned = (rows: RegistroMeta[], sign: string, color: ColorName) =>
    rows.map((row) => ({
      id: row.id,
      title: folio(row, 'Devolución'),
      subtitle: formatDate(row.fecha),
      value: `${sign}${formatMoney(Math.abs(row.monto))}`,
      color,
    }))
  const sections: { title: string; items: DetalleRow[] }[] = [
    {
      title: `Ventas participantes (${ventas.length})`,
      items: ventas.map((venta) => ({
        id: venta.id,
        title: folio(venta, 'Sin folio'),
        subtitle: [!venta.clienteId && 'Cliente público', formatDate(venta.fecha), venta.metodoPago]
          .filter(Boolean)
          .join(' · '),
        value: formatMoney(venta.monto),
        color: 'success',
      })),
    },
    {
      title: `Abonos a créditos (${abonos.length}) · Total: ${sumOf(abonos)}`,
      items: abonos.map(({ id, metodoPago, fecha, monto }) => ({
        id,
        title: metodoPago,
        subtitle: formatDate(fecha),
        value: `+${formatMoney(monto)}`,
        color: 'blueVibrant',
      })),
    },
    {
      title: `Cambios con diferencia (${exchanges.length}) · Total: ${sumOf(exchanges)}`,
      items: returned(exchanges, '+', 'success'),
    },
    {
      title: `Devoluciones (${refunds.length}) · Descuento: ${sumOf(refunds)}`,
      items: returned(refunds, '-', 'danger'),
    },
    {
      title: `Líneas de productos (filtradas) · ${roundQuantity(unidadesDetalle.reduce((sum, { cantidad }) => sum + cantidad, 0))} uds`,
      items: unidadesDetalle.map(({ id, nombre, cantidad }) => ({
        id,
        title: nombre,
        value: `${cantidad} uds`,
      })),
    },
  ]
  return sections
}
