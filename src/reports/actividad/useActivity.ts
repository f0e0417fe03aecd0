import { type LiveResult, useLive } from '../../database'
import { joinReads } from '../../database/live/joinReads'
import { documentKinds, type Kind, kindOf, maySee } from '../../ledger/documents/documentKinds'
import { startOfDay } from '../../lib/dates'
import { type Permissions, usePermissions } from '../../session/business/permissions'
import { useCloudNow } from '../../session/useCloudNow'
import type { ActivityRecords } from './activity'
import {
  queryActivityAbonos,
  queryActivityDocuments,
  queryActivityGastos,
  queryActivityOrdenes,
} from './activityQueries'

const KINDS = Object.keys(documentKinds) as Kind[]

/** Whether the user may see any kind of activity. */
export const seesActivity = (permissions: Permissions) =>
  permissions.gastos_ver || KINDS.some((kind) => maySee(permissions, kind))

/**
 * What happened in a store since a moment, as far as the user may see it. Where only the newest are shown, `atMost` of
 * each kind are enough.
 */
export function useActivity(
  tiendaId: string | null,
  since: number,
  atMost?: number,
): LiveResult<ActivityRecords> {
  const permissions = usePermissions()
  const { ventas_ver, gastos_ver } = permissions
  const today = useCloudNow(startOfDay)
  const span = { since, until: new Date(today).setDate(new Date(today).getDate() + 1) }
  // Who may not see every kind of document gets all of them read: there may be none for him among the newest.
  const seesAll = KINDS.every((kind) => maySee(permissions, kind))
  const documents = useLive(
    tiendaId ? queryActivityDocuments(tiendaId, span, seesAll ? atMost : undefined) : undefined,
    { keep: true },
  )
  const gastos = useLive(tiendaId && gastos_ver ? queryActivityGastos(tiendaId, span, atMost) : undefined, {
    keep: true,
  })
  const abonos = useLive(tiendaId && ventas_ver ? queryActivityAbonos(tiendaId, span, atMost) : undefined, {
    keep: true,
  })
  const ordenes = useLive(
    tiendaId && maySee(permissions, 'taller') ? queryActivityOrdenes(tiendaId, span, atMost) : undefined,
    { keep: true },
  )
  const { data, ...read } = joinReads({
    documents,
    ordenes: maySee(permissions, 'taller') ? ordenes : undefined,
    gastos: gastos_ver ? gastos : undefined,
    abonos: ventas_ver ? abonos : undefined,
  })
  return {
    ...read,
    data: data && { ...data, documents: data.documents.filter((one) => maySee(permissions, kindOf(one))) },
  }
}
