import { askIfGoodsMoveNow } from '../../cart/askIfGoodsMoveNow'
import { publicPrice } from '../../cart/saleCart'
import { cartTotals, hasChanges, useDraft } from '../../cart/useDraft'
import { useLive } from '../../database'
import { DocumentType } from '../../database/tables'
import { useWorkplace } from '../../session/business/workplace'
import { useStoreName } from '../../session/tiendas/tiendasQueries'
import { showAlert } from '../../ui'
import { emptyTransferencia, queryDestinos, type StoredTransferencia } from './transferencia'
import { createTransferencia, transferenciaEdit, updateTransferencia } from './transferenciasService'

/** One transfer while it is made, or edited. */
export function useTransferenciasLogic(stored?: StoredTransferencia) {
  const { ownerId, tiendaId } = useWorkplace()!
  const origenId = stored?.loaded.movimiento.tiendaId ?? tiendaId
  const begin = stored?.transferencia ?? emptyTransferencia
  const { draft, ...logic } = useDraft({ begin, priceOf: publicPrice })
  const { data: destinos } = useLive(queryDestinos(ownerId, origenId))
  // Where there is only one other store, nobody has to choose it.
  const chosen = draft.destinoId === origenId ? null : draft.destinoId
  const destinoId = chosen ?? (!stored && destinos?.length === 1 ? destinos[0]!.id : null)
  // A stored transfer may have gone to a store that is closed by now.
  const destino = useStoreName(destinoId)
  const hasLines = draft.cartItems.length > 0
  return {
    ...draft,
    ...cartTotals(DocumentType.transferencia, draft.cartItems),
    ...logic,
    destinoId,
    destino: destinoId ? destino : undefined,
    origenId,
    origen: useStoreName(origenId),
    isEditMode: stored !== undefined,
    hasLines,
    isComplete: destinoId !== null,
    canClear: hasLines || !!draft.destinoId,
    hasUnsavedChanges: hasChanges(draft, begin, stored ? [] : ['date', 'destinoId', 'comments']),
    clear: () => logic.change(emptyTransferencia),
    save: async () => {
      if (!destinoId) {
        await showAlert('Falta destino', 'Selecciona una tienda de destino.')
        return false
      }
      const transferencia = { ...draft, destinoId }
      if (!stored) return createTransferencia(transferencia, origenId)
      const edit = transferenciaEdit(stored, transferencia)
      const addsNow = await askIfGoodsMoveNow(stored.loaded.movimiento.id, edit)
      return addsNow !== undefined && updateTransferencia(stored, transferencia, addsNow)
    },
  }
}
