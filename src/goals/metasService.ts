import { and, eq, isNull } from 'drizzle-orm'
import { write } from '../database'
import { cloudNow } from '../database/cloud/cloudTime'
import { historialMetas, type MetaVenta, metasVentas } from '../database/tables'
import { differences } from '../lib/differences'
import { Problem } from '../lib/problems'
import { requirePermission } from '../session/business/permissions'
import { openBusiness } from '../session/business/workplace'
import { changeRecord, changeRecordIn } from '../session/records/changeRecord'
import { findMistakes, type MetaVentaInput, toColumns, toFields } from './form/metaFields'
import { getRangoFechasPeriodo } from './periods'
import { SCOPE_COLUMNS } from './progress'
import { keepResult } from './renewal'
import { writeMeta } from './results'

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
  const stored = toFields(meta)
  const fields = { ...stored, ...changes }
  requireComplete(fields)
  const columns = differences(
    { ...meta, ...toColumns(stored) },
    { ...toColumns(fields), ...getRangoFechasPeriodo(fields.tipoPeriodo, cloudNow()) },
  )
  const isMeasuredAnew = PROGRESS_COLUMNS.some((name) => name in columns)
  await changeMeta(meta, { ...columns, ...(isMeasuredAnew && { ultimoHitoNotificado: 0 }) })
}

export async function switchMeta(id: string, activa: boolean): Promise<void> {
  await requireMetaRight()
  await changeRecord(metasVentas, id, { activa })
}

export const deleteMeta = (meta: MetaVenta) => changeMeta(meta, { isDeleted: true })

/** Goals are made of sales: whoever may not see these has no say in them. */
const requireMetaRight = () => requirePermission('ventas_ver')

/**
 * Changes a goal. The results of its past periods keep the goal as it was then. Those that older versions wrote lack it: they
 * get it before the goal changes.
 */
async function changeMeta(meta: MetaVenta, columns: Partial<MetaVenta>): Promise<void> {
  await requireMetaRight()
  await write('cambiarMeta', async (tx) => {
    const now = cloudNow()
    // It counts another period from now on.
    if (columns.fechaInicio !== undefined && meta.fechaFin < now) await keepResult(tx, meta, now)
    await tx
      .update(historialMetas)
      .set({ meta: writeMeta(meta) })
      .where(and(eq(historialMetas.metaId, meta.id), isNull(historialMetas.meta)))
    await changeRecordIn(tx, metasVentas, meta.id, columns)
  })
}

function requireComplete(fields: MetaVentaInput) {
  const [mistake] = findMistakes(fields)
  if (mistake) throw new Problem(mistake.message)
}
