import { cloudNow } from '../../database/cloud/cloudTime'
import { escapeHtml } from '../../lib/html'
import { isSoldOut, type ReabastecimientoItem } from './readReabastecimiento'
import { paceOf } from './restockPace'

const moment = new Intl.DateTimeFormat('es-MX', {
  day: 'numeric',
  month: 'long',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
})

const STYLE = `
  body { margin: 40px; color: #1f2937; font: 14px 'Helvetica Neue', Helvetica, Arial, sans-serif; }
  .header { padding-bottom: 16px; border-bottom: 2px solid #e5e7eb; }
  .logo { color: #4f46e5; font-size: 24px; font-weight: bold; }
  .doc-title { margin: 4px 0; font-size: 20px; font-weight: bold; }
  .meta { color: #6b7280; font-size: 12px; }
  .stats-grid { display: grid; grid-template-columns: repeat(3, 1fr); gap: 16px; margin: 24px 0; }
  .stat-card { padding: 12px 16px; border: 1px solid #e5e7eb; border-radius: 8px; }
  .stat-label { color: #6b7280; font-size: 11px; text-transform: uppercase; }
  .stat-value { margin-top: 4px; font-size: 24px; font-weight: bold; }
  .danger, .text-danger { color: #ef4444; }
  .warning { color: #f97316; }
  .primary, .text-primary { color: #4f46e5; }
  .text-danger, .text-primary { font-weight: 600; }
  .text-right { text-align: right; }
  td.text-right { white-space: nowrap; }
  .text-center { text-align: center; }
  table { width: 100%; border-collapse: collapse; }
  th { background: #f3f4f6; font-size: 11px; text-transform: uppercase; }
  th, td { padding: 10px 8px; border-bottom: 1px solid #e5e7eb; }
  th:first-child, td:first-child { text-align: left; overflow-wrap: anywhere; }
  tbody tr:nth-child(even) { background: #fafafa; }
  tr, .stat-card { break-inside: avoid; }
  .status-badge { padding: 2px 8px; border: 1px solid; border-radius: 999px; font-size: 11px; white-space: nowrap; }
  .footer { margin-top: 32px; padding-top: 16px; border-top: 1px solid #e5e7eb; color: #9ca3af; font-size: 11px;
    text-align: center; }
  @page { margin: 20px 0; }
  @media print { body { margin: 0 20px; print-color-adjust: exact; -webkit-print-color-adjust: exact; } }`

/** The restock report as a page to print. It names the store if the business has several. */
export function reabastecimientoHtml(items: readonly ReabastecimientoItem[], tienda?: string): string {
  const soldOut = items.filter(isSoldOut).length
  const facts = [`Generado el ${moment.format(cloudNow())}`, tienda && escapeHtml(tienda)]
  return `<!DOCTYPE html>
<html lang="es">
<head>
<meta charset="UTF-8">
<title>Reporte de Reabastecimiento - Quimbo</title>
<style>${STYLE}
</style>
</head>
<body>
<div class="header">
  <div class="logo">Quimbo</div>
  <div class="doc-title">Reporte de Reabastecimiento</div>
  <div class="meta">${facts.filter(Boolean).join(' · ')}</div>
</div>
<div class="stats-grid">
  ${stat('Productos Agotados', soldOut, 'danger')}
  ${stat('Productos Bajo Mínimo', items.length - soldOut, 'warning')}
  ${stat('Alertas Totales', items.length, 'primary')}
</div>
<table>
<thead><tr>
  <th>Producto</th><th class="text-right">Stock Actual</th><th class="text-right">Stock Mínimo</th>
  <th class="text-right">Salidas al Mes</th><th class="text-right">Estimación Duración</th><th class="text-center">Estado</th>
</tr></thead>
<tbody>
${items.map(toRow).join('\n')}
</tbody>
</table>
<div class="footer">Documento generado automáticamente por Quimbo.</div>
</body>
</html>`
}

const stat = (label: string, value: number, color: string) =>
  `<div class="stat-card"><div class="stat-label">${label}</div><div class="stat-value ${color}">${value}</div></div>`

function toRow(item: ReabastecimientoItem): string {
  const { nombre, stockActual, stockMinimo } = item
  const { salidasPorMes, tiempoDura } = paceOf(item)
  const isOut = isSoldOut(item)
  const [state, color] = isOut ? ['Agotado', '#ef4444'] : ['Bajo Stock', '#f97316']
  return `<tr>
  <td><strong>${escapeHtml(nombre)}</strong></td>
  <td class="text-right${isOut ? ' text-danger' : ''}">${stockActual}</td>
  <td class="text-right">${stockMinimo}</td>
  <td class="text-right">${salidasPorMes}</td>
  <td class="text-right ${isOut ? 'text-danger' : 'text-primary'}">${escapeHtml(tiempoDura)}</td>
  <td class="text-center"><span class="status-badge" style="color: ${color}; background: ${color}15; border-color: ${color}30">${state}</span></td>
</tr>`
}
