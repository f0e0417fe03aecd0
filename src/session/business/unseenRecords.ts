import type { ProfilePermission } from '../../database/tables'
import type { Permissions } from './permissions'

/** For each kind of record the right to enter it, the right to see it, and its name in a sentence. */
const ENTERED = [
  ['ventas_crear', 'ventas_ver', 'las ventas'],
  ['devoluciones_crear', 'devoluciones_ver', 'las devoluciones'],
  ['compras_crear', 'compras_ver', 'las compras'],
  ['transferencias_crear', 'transferencias_ver', 'las transferencias'],
  ['comprobaciones_crear', 'comprobaciones_ver', 'las comprobaciones'],
  ['fabricaciones_crear', 'fabricaciones_ver', 'las fabricaciones'],
  ['gastos_crear', 'gastos_ver', 'los gastos'],
] as const satisfies readonly (readonly [ProfilePermission, ProfilePermission, string])[]

export const DOCUMENT_RIGHTS = ENTERED.map(([right]) => right).filter((right) => right !== 'gastos_crear')

/**
 * What the user reads who may enter records but not see them, or he would enter them again. Nothing where he sees all that
 * he enters with these rights.
 */
export function explainUnseen(
  permissions: Permissions,
  entered: readonly ProfilePermission[],
): string | undefined {
  const names = ENTERED.filter(
    ([create, see]) => entered.includes(create) && permissions[create] && !permissions[see],
  ).map(([, , name]) => name)
  return names.length
    ? `Lo que registras se guarda, pero no tienes permiso para ver ${names.join(' ni ')}.`
    : undefined
}
