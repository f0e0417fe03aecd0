import { useLive } from '../../database'
import { joinReads } from '../../database/live/joinReads'
import { idsOfSeller, queryUsuarios, sellersAmong } from '../../ledger/periods/sellers'
import { allowedStores } from '../../session/business/useActiveStore'
import { useAuthStore } from '../../session/business/useAuthStore'
import { openBusiness } from '../../session/business/workplace'
import { useRecordForm } from '../../session/records/useRecordForm'
import { useSheet } from '../../ui/navigation'
import { queryMeta } from '../metasQueries'
import { createMeta, updateMeta } from '../metasService'
import { blankMeta, toFields } from './metaFields'

/** A new goal, or the one with an id. */
export function useMetaForm(metaId: string | undefined, onClosed: () => void) {
  const ownerId = openBusiness()
  const user = useAuthStore((state) => state.user)
  const tiendas = useLive(allowedStores(ownerId))
  const usuarios = useLive(queryUsuarios(ownerId))
  const { row, fields, ...form } = useRecordForm({
    sheet: useSheet(onClosed),
    record: metaId ? queryMeta(metaId) : undefined,
    needs: joinReads({ tiendas, usuarios }),
    blank: blankMeta,
    toFields,
    // The button to save is always enabled: pressed too early it says what is missing.
    isComplete: () => true,
    create: createMeta,
    update: updateMeta,
    failure: 'No se pudo guardar la meta.',
  })
  const people = usuarios.data ?? []
  return {
    ...form,
    fields,
    moneda: row?.moneda || 'MXN',
    tiendas: tiendas.data ?? [],
    vendedores: sellersAmong(people, ownerId, user?.uid === ownerId ? user.displayName : null),
    /** The chosen seller. People who were invited twice have several ids. */
    vendedorIds: fields.usuarioId ? idsOfSeller(people, fields.usuarioId, ownerId) : [],
  }
}
