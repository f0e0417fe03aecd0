import { write } from '../../database'
import { newRecord } from '../../database/records/newRecord'
import { type PromocionConfig, promocionesConfig } from '../../database/tables'
import { Problem } from '../../lib/problems'
import { requirePermission } from '../../session/business/permissions'
import { openBusiness } from '../../session/business/workplace'
import { changeRecord } from '../../session/records/changeRecord'
import { isDiscountPercent, type PromocionFields, toColumns, toFields } from './promocionFields'

/** A promotion changes prices: it takes the same right. */
const requirePromocionRight = () => requirePermission('productos_editar')

function check({ rewardValue }: Partial<PromocionFields>) {
  if (!isDiscountPercent(rewardValue)) throw new Problem('El porcentaje de descuento va de 0 a 100.')
}

/** Gives its id. */
export async function createPromocion(fields: PromocionFields): Promise<string> {
  await requirePromocionRight()
  check(fields)
  const row = { ...newRecord(openBusiness()), ...toColumns(fields), limitPriceList: false }
  await write('createPromocion', (tx) => tx.insert(promocionesConfig).values(row))
  return row.id
}

/** Writes the columns that the changes touch; all others stay as they are. */
export async function updatePromocion(
  rule: PromocionConfig,
  changes: Partial<PromocionFields>,
): Promise<void> {
  await requirePromocionRight()
  check(changes)
  const fields = toFields(rule)
  const before: Record<string, unknown> = toColumns(fields)
  const after = Object.entries(toColumns({ ...fields, ...changes }))
  const columns = Object.fromEntries(after.filter(([column, value]) => value !== before[column]))
  await changeRecord(promocionesConfig, rule.id, columns)
}

export async function switchPromocion(id: string, isActive: boolean): Promise<void> {
  await requirePromocionRight()
  await changeRecord(promocionesConfig, id, { isActive })
}

export async function deletePromocion(id: string): Promise<void> {
  await requirePromocionRight()
  await changeRecord(promocionesConfig, id, { isDeleted: true })
}
