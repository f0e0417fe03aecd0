import { write } from '../database'
import { cloudNow } from '../database/cloud/cloudTime'
import { type MetaVenta, metasVentas } from '../database/tables'
import { differences } from '../lib/differences'
import { Problem } from '../lib/problems'
import { requirePermission } from '../session/business/permissions'
import { openBusiness } from '../session/business/workplace'
import { changeRecord } from '../session/records/changeRecord'
import { findMetaProblem, type MetaVentaInput, toColumns, toFields } from './form/metaFields'
import { getRangoFechasPeriodo } from './periods'
import { SCOPE_COLUMNS } from './progress'

/** Gives its id. */
export async function createMeta(fields: MetaVentaInput): Promise<string> {
  await requireMetaRight()
  requireComplete(fields)
  const userId = openBusiness()
  const period = getRangoFechasPeriodo(fields.tipoPeriodo, cloudNow())
  const [meta] = await write('crearMetaVenta', (tx) =>
    tx
      .insert(metasVentas)
      .values({ ...toColumns(fields), ...period, moneda: 'MXN', ultimoHitoNotificado: 0, userId })
      .returning(),
  )
  return meta!.id
}

/** The columns that decide how far a goal has come. When one of them changes its milestones are announced anew. */
export const PROGRESS_COLUMNS = ['fechaInicio', 'montoObjetivo', ...SCOPE_COLUMNS] as const

/** A goal that is edited counts the current period, whichever it counted before. */
export async function updateMeta(meta: MetaVenta, changes: Partial<MetaVentaInput>): Promise<void> {
  await requireMetaRight()
  const stored = toFields(meta)
  const fields = { ...stored, ...changes }
  requireComplete(fields)
  const columns = differences(
    { ...meta, ...toColumns(stored) },
    { ...toColumns(fields), ...getRangoFechasPeriodo(fields.tipoPeriodo, cloudNow()) },
  )
  const isMeasuredAnew = PROGRESS_COLUMNS.some((name) => name in columns)
  await changeRecord(metasVentas, meta.id, { ...columns, ...(isMeasuredAnew && { ultimoHitoNotificado: 0 }) })
}

export async function switchMeta(id: string, activa: boolean): Promise<void> {
  await requireMetaRight()
  await changeRecord(metasVentas, id, { activa })
}

export async function deleteMeta(id: string): Promise<void> {
  await requireMetaRight()
  await changeRecord(metasVentas, id, { isDeleted: true })
}

/** Goals are made of sales: whoever may not see these has no say in them. */
const requireMetaRight = () => requirePermission('ventas_ver')

function requireComplete(fields: MetaVentaInput) {
  const problem = findMetaProblem(fields)
  if (problem) throw new Problem(problem)
}
