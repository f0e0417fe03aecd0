import type { PromocionFields } from './promocionFields'

export type Names = ReadonlyMap<string, string>

const KINDS = { product: 'producto(s)', brand: 'marca(s)', category: 'categoría(s)' }

const DAYS = ['Domingo', 'Lunes', 'Martes', 'Miércoles', 'Jueves', 'Viernes', 'Sábado']

const shortDate = new Intl.DateTimeFormat('es-MX', { day: '2-digit', month: '2-digit', year: '2-digit' })

function listNames(ids: readonly string[], names: Names): string {
  const first = ids.slice(0, 3).map((id) => names.get(id) ?? `ID: ${id}`)
  return first.join(', ') + (ids.length > 3 ? ` y ${ids.length - 3} más` : '')
}

/** A sentence that tells what the counter does with a promotion. */
export function generateRuleSummary(rule: PromocionFields, names: Names): string {
  const { condQty, condType, condTargets, rewardQty, rewardBenefit, rewardValue, rewardType } = rule
  if (!condQty) return 'Ingresa una condición para ver el resumen.'
  const targets = (type: typeof condType, ids: readonly string[]) =>
    ids.length ? listNames(ids, names) : `cualquier ${KINDS[type] ?? type}`
  // Without targets for the reward, the goods of the condition are given, if both are of one kind.
  const rewards =
    !rule.rewardTargets.length && rewardType === condType && condTargets.length
      ? condTargets
      : rule.rewardTargets
  const reward = `${rewardQty} ${targets(rewardType, rewards)}`
  return [
    `Si compras ${condQty} ${targets(condType, condTargets)}, `,
    rewardBenefit === 'free'
      ? `obtienes ${reward} gratis`
      : `obtienes ${rewardValue ?? 0}% de descuento en ${reward}`,
    describeClients(rule, names),
    describeDays(rule),
    describeDates(rule),
  ].join('')
}

function describeClients({ limitToRegisteredClients, clienteIds }: PromocionFields, names: Names) {
  if (!limitToRegisteredClients) return ''
  return clienteIds.length
    ? ` para clientes específicos (${listNames(clienteIds, names)})`
    : ' para clientes registrados'
}

function describeDays({ limitDaysOfWeek, daysOfWeek }: PromocionFields) {
  if (!limitDaysOfWeek || !daysOfWeek.length) return ''
  if (daysOfWeek.length === DAYS.length) return ' todos los días de la semana'
  const days = daysOfWeek.map((day) => DAYS[day])
  const last = days.pop()
  return ` los días ${days.length ? `${days.join(', ')} y ` : ''}${last}`
}

function describeDates({ limitedDates, startDate, endDate }: PromocionFields) {
  if (!limitedDates || !startDate) return ''
  const start = shortDate.format(startDate)
  return endDate ? ` (válida del ${start} al ${shortDate.format(endDate)})` : ` (válida desde el ${start})`
}
