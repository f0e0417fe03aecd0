import { useCallback, useState } from 'react'
import { addPiece, nameOf, publicPrice, removeProduct, setQuantity } from '../../cart/saleCart'
import { cartTotals, useDraft } from '../../cart/useDraft'
import { getStock } from '../../database/stock/stock'
import { DocumentType, type Producto, type Servicio } from '../../database/tables'
import { useWorkplace } from '../../session/business/workplace'
import { useStoreName } from '../../session/tiendas/tiendasQueries'
import { confirm } from '../../ui'
import { emptyFabricacion, type Insumo, isShort, sumInsumos } from './fabricacion'
import { createFabricacion } from './fabricacionService'

/** The two lists of a batch. The active one gets the products that are searched or scanned. */
export type Section = 'inputs' | 'outputs'

/** One batch while it is put together. */
export function useFabricacionLogic() {
  const { tiendaId } = useWorkplace()!
  const [activeSection, setActiveSection] = useState<Section>('inputs')
  const { draft, setDraft, ...logic } = useDraft({ begin: emptyFabricacion, priceOf: publicPrice })
  const { insumos, cartItems, comments } = draft

  const addProduct = useCallback(
    async (product: Producto | Servicio) => {
      if (activeSection === 'outputs') {
        const price = publicPrice(product)
        setDraft((now) => ({ ...now, cartItems: addPiece(now.cartItems, product, { price }) }))
        return
      }
      const stock = await getStock(product.id, tiendaId)
      const price = product.precioCompraPromedio ?? 0
      setDraft((now) => ({ ...now, insumos: addPiece(now.insumos, product, { price, stock }) }))
    },
    [activeSection, setDraft, tiendaId],
  )
  const [ofInsumos] = useState(() => {
    const edit = (change: (insumos: readonly Insumo[]) => unknown) =>
      setDraft((now) => ({ ...now, insumos: change(now.insumos) as readonly Insumo[] }))
    return {
      setManualQuantity: (productId: string, quantity: number) =>
        edit((insumos) => setQuantity(insumos, productId, quantity)),
      removeProduct: (productId: string) => edit((insumos) => removeProduct(insumos, productId)),
    }
  })
  const hasWork = insumos.length > 0 || cartItems.length > 0 || comments.trim() !== ''
  return {
    ...draft,
    ...cartTotals(DocumentType.fabricacion, cartItems),
    ...logic,
    addProduct,
    ofInsumos,
    activeSection,
    setActiveSection,
    used: sumInsumos(insumos),
    tiendaId,
    tiendaNombre: useStoreName(tiendaId),
    isEditMode: false,
    hasLines: insumos.length > 0 && cartItems.length > 0,
    canClear: hasWork,
    hasUnsavedChanges: hasWork,
    clear: () => logic.change(emptyFabricacion),
    save: async () => {
      const short = insumos.filter(isShort).map((item) => nameOf(item))
      const question = `No hay suficiente stock para: ${short.join(', ')}. ¿Quieres proceder de todos modos?`
      if (short.length && !(await confirm('Stock insuficiente', question, { action: 'Proceder' })))
        return false
      return createFabricacion(tiendaId, draft)
    },
  }
}
