import { type Empresa, formatFolioTaller, type OrdenServicio } from '../../database/tables'
import { readNota } from '../../ledger/repairs/cancellationNote'
import type { RepairBalance } from '../../ledger/repairs/repairBalance'
import { paidForLastRepair } from '../../ledger/repairs/returnedDevice'
import { formatDate, formatDateTime12h } from '../../lib/dates'
import { lookUp } from '../../lib/lookUp'
import { plainMoney } from '../../lib/money'
import { counted } from '../../lib/text'
import { isBackAgain } from '../prioridad'

interface MensajeFacts extends RepairBalance {
  orden: OrdenServicio
  empresa?: Pick<Empresa, 'nombre' | 'telefono'>
  /** Where the device is. */
  direccion?: string | null
  terminosCondiciones: string
  /** What the customer got back: for parts that he returned, or of a cancelled repair. */
  reembolso: number
}

/** An empty text stands for an empty line, null for no line. */
type Lines = (string | null)[]

/** What the customer reads in WhatsApp about his order: bold between asterisks, italic between underscores. */
export function tallerMensaje(facts: MensajeFacts): string {
  const { orden, empresa } = facts
  const compose = lookUp({ listo, entregado, cancelado }, orden.estado) ?? recepcion
  return [`*${empresa?.nombre || 'Taller de Servicio'}*`, ...compose(facts)]
    .filter((line) => line !== null)
    .join('\n')
}

const fact = (label: string, value: string | null | undefined) => (value ? `${label} ${value}` : null)
const equipoOf = ({ tipoEquipo, modelo }: OrdenServicio) => `${tipoEquipo} - ${modelo}`

const aFavor = (amount: number) => fact('💵 *A favor del cliente:*', amount > 0 ? plainMoney(amount) : null)

const deposit = (amount: number) => fact('• *Anticipo recibido:*', amount > 0 ? plainMoney(amount) : null)

/** What was paid back for parts that the customer returned, unless the repair was cancelled. */
const porDevoluciones = (amount: number, mark = '💵') =>
  fact(`${mark} *Reembolsado por devoluciones:*`, amount > 0 ? plainMoney(amount) : null)

const listo = ({ orden, paid, owed, inFavour, isSettled, reembolso, direccion }: MensajeFacts): Lines => {
  const isPriced = orden.costoReparacion > 0
  return [
    '',
    `¡Buenas noticias *${orden.clienteNombre}*! 🎉 Tu equipo ya está *listo para entrega*.`,
    '',
    `📋 *Orden:* ${formatFolioTaller(orden)}`,
    `🔧 *Equipo:* ${equipoOf(orden)}`,
    '⚡ *Estado:* Listo para entrega ✅',
    '',
    isPriced
      ? `💰 *Total del Servicio:* ${plainMoney(orden.costoReparacion)}${isSettled ? ' (Liquidado ✅)' : ''}`
      : '💰 *Total del Servicio:* Pendiente de cotización',
    fact('💵 *Anticipo abonado:*', owed > 0 || (!isPriced && paid > 0) ? plainMoney(paid) : null),
    fact('🔴 *Saldo por liquidar al recoger:*', owed > 0 ? plainMoney(owed) : null),
    aFavor(inFavour),
    porDevoluciones(reembolso),
    '',
    'Ya puedes pasar a recogerlo en nuestras instalaciones en tu horario de preferencia.',
    fact('📍 *Ubicación:*', direccion),
    '',
    '¡Te esperamos! 🙌',
  ]
}

const entregado = ({ orden, owed, inFavour, isSettled, reembolso }: MensajeFacts): Lines => [
  '',
  `Hola *${orden.clienteNombre}*, te confirmamos la *entrega exitosa de tu equipo*:`,
  '',
  `📋 *Orden:* ${formatFolioTaller(orden)}`,
  `🔧 *Equipo:* ${equipoOf(orden)}`,
  '⚡ *Estado:* Entregado ✅',
  `💰 *Total del Servicio:* ${plainMoney(orden.costoReparacion)}${isSettled ? ' (Liquidado)' : ''}`,
  // Something is owed again where the price was raised after the delivery, or a payment deleted.
  fact('🔴 *Saldo por liquidar:*', owed > 0 ? plainMoney(owed) : null),
  aFavor(inFavour),
  porDevoluciones(reembolso),
  '',
  ...(orden.diasGarantia > 0
    ? [
        `🛡️ *Garantía del Servicio:* ${counted(orden.diasGarantia, 'día', 'días')} de garantía vigente a partir de la entrega.`,
        '_Conserva este comprobante digital ante cualquier duda o revisión de garantía._',
      ]
    : ['🛡️ *Garantía:* Servicio sin garantía extendida.']),
  '',
  'Muchas gracias por tu confianza y preferencia. ¡Estamos a tus órdenes! 🙌',
]

const cancelado = ({ orden, paid, reembolso }: MensajeFacts): Lines => [
  '',
  `Hola *${orden.clienteNombre}*, te informamos el estatus de tu orden *${formatFolioTaller(orden)}*:`,
  '',
  `🔧 *Equipo:* ${equipoOf(orden)}`,
  '⚡ *Estado:* Cancelado / Devuelto',
  fact('📝 *Motivo / Diagnóstico:*', readNota(orden).motivo),
  ...(paid > 0
    ? [`💰 *Total abonado:* ${plainMoney(paid)}`, `💵 *Reembolsado:* ${plainMoney(reembolso)}`]
    : []),
  '',
  'Quedamos a tu entera disposición ante cualquier duda o aclaración.',
]

const recepcion = ({
  orden,
  paid,
  owed,
  inFavour,
  reembolso,
  empresa,
  direccion,
  terminosCondiciones,
}: MensajeFacts): Lines => [
  '🧾 *COMPROBANTE DE RECEPCIÓN DE EQUIPO*',
  '',
  `Hola *${orden.clienteNombre}*, confirmamos la recepción de tu equipo en nuestras instalaciones:`,
  '',
  `📋 *Orden de Servicio:* ${formatFolioTaller(orden)}`,
  fact('📅 *Fecha de Ingreso:*', orden.fechaIngreso ? formatDateTime12h(orden.fechaIngreso) : null),
  isBackAgain(orden) ? '🔁 *Reingreso* después de la entrega' : null,
  fact('⏱️ *Fecha Prometida:*', orden.fechaPrometida ? formatDate(orden.fechaPrometida) : null),
  `⚡ *Estado:* ${orden.estado === 'pendiente' ? 'Recibido / En diagnóstico ⏳' : 'En proceso de reparación 🛠️'}`,
  '',
  '📱 *INFORMACIÓN DEL EQUIPO*',
  `• *Equipo / Modelo:* ${equipoOf(orden)}`,
  fact('• *Color:*', orden.color),
  fact('• *No. Serie / IMEI:*', orden.numeroSerie),
  fact('• *Accesorios incluidos:*', orden.accesorios),
  '',
  '🔍 *DIAGNÓSTICO Y RECEPCIÓN*',
  `• *Falla Reportada:* ${orden.fallaReportada}`,
  fact('• *Observaciones / Estado físico:*', orden.observaciones),
  '',
  '💰 *DESGLOSE DE COSTOS*',
  ...(orden.costoReparacion === 0
    ? [
        '• *Presupuesto:* Pendiente de cotización / diagnóstico',
        deposit(paidForLastRepair({ abono: paid, pagadoAntes: orden.pagadoAntes })),
      ]
    : [
        `• *Costo Estimado:* ${plainMoney(orden.costoReparacion)}`,
        `• *Anticipo abonado:* ${plainMoney(paid)}`,
        porDevoluciones(reembolso, '•'),
        inFavour > 0
          ? `• *A favor del cliente:* ${plainMoney(inFavour)}`
          : `• *Saldo Restante:* ${plainMoney(owed)}`,
      ]),
  ...(orden.diasGarantia > 0
    ? ['', `🛡️ *Garantía tras reparación:* ${counted(orden.diasGarantia, 'día', 'días')} de garantía.`]
    : []),
  ...(terminosCondiciones ? ['', '📄 *Políticas de Servicio:*', `_${terminosCondiciones}_`] : []),
  '',
  fact('📍 *Ubicación:*', direccion),
  fact('📞 *Teléfono:*', empresa?.telefono),
  '',
  '_Conserva este comprobante digital para dar seguimiento y recoger tu equipo._',
  '¡Gracias por tu confianza y preferencia! 🙌',
]
