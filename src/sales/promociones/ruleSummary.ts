import { lookUp } from '../../lib/lookUp'
import { enumerate } from '../../lib/text'
import type { PromocionFields } from './promocionFields'

/** Names by ids. An empty one stands for what was deleted; what is missing isn't read yet. */
export type Names = ReadonlyMap<string, string>

const DELETED = {
  product: 'un producto eliminado',
  brand: 'una marca eliminada',
  category: 'una categoría eliminada',
  cliente: 'un cliente eliminado',
}

export const nameOf = (id: string, names: Names, kind: keyof typeof DELETED): string =>
  (names.get(id) === '' ? lookUp(DELETED, kind) : names.get(id)) ?? '…'

/** Whether a promotion can never apply, as all goods of one of its sides were deleted. */
export const isWithoutGoods = (
  { condTargets, rewardTargets }: Pick<PromocionFields, 'condTargets' | 'rewardTargets'>,
  names: Names,
): boolean =>
  [condTargets, rewardTargets].some((ids) => ids.length > 0 && ids.every((id) => names.get(id) === ''))

const KINDS = { product: 'producto(s)', brand: 'marca(s)', category: 'categoría(s)' }

const DAYS = ['Domingo', 'Lunes', 'Martes', 'Miércoles', 'Jueves', 'Viernes', 'Sábado']

const shortDate = new Intl.DateTimeFormat('es-MX', { day: '2-digit', month: '2-digit', year: '2-digit' })

function listNames(ids: readonly string[], names: Names, kind: keyof typeof DELETED): string {
  const first = ids.slice(0, 3).map((id) => nameOf(id, names, kind))
  // "1 de una categoría eliminada"
  const of = names.get(ids[0]!) === '' && kind !== 'cliente' ? 'de ' : ''
  return of + first.join(', ') + (ids.length > 3 ? ` y ${ids.length - 3} más` : '')
}

/** A sentence that tells what the counter does with a promotion. */
export function generateRuleSummary(rule: PromocionFields, names: Names): string {
  const { condQty, condType, condTargets, rewardQty, rewardBenefit, rewardValue, rewardTargets } = rule
  if (!condQty) return 'Ingresa una condición para ver el resumen.'
  const targets = (type: typeof condType, ids: readonly string[]) =>
    ids.length ? listNames(ids, names, type) : `cualquier ${lookUp(KINDS, type) ?? type}`
  // While no reward is chosen, it is one of the goods of the condition.
  const reward = rewardTargets.length
    ? targets(rule.rewardType, rewardTargets)
    : targets(condType, condTargets)
  return [
    `Si compras ${condQty} ${targets(condType, condTargets)}, `,
    rewardBenefit === 'free'
      ? `obtienes ${rewardQty} ${reward} gratis`
      : `obtienes ${rewardValue || 0}% de descuento en ${rewardQty} ${reward}`,
    describeClients(rule, names),
    describeDays(rule),
    describeDates(rule),
  ].join('')
}

function describeClients({ limitToRegisteredClients, clienteIds }: PromocionFields, names: Names) {
  if (!limitToRegisteredClients) return ''
  return clienteIds.length
    ? ` para clientes específicos (${listNames(clienteIds, names, 'cliente')})`
    : ' para clientes registrados'
}

function describeDays({ limitDaysOfWeek, daysOfWeek }: PromocionFields) {
  if (!limitDaysOfWeek || !daysOfWeek.length) return ''
  if (daysOfWeek.length === DAYS.length) return ' todos los días de la semana'
  return ` los días ${enumerate(daysOfWeek.map((day) => DAYS[day]!))}`
}

function describeDates({ limitedDates, startDate, endDate }: PromocionFields) {
  if (!limitedDates || !startDate) return ''
  const start = shortDate.format(startDate)
  return endDate ? ` (válida del ${start} al ${shortDate.format(endDate)})` : ` (válida desde el ${start})`
}
