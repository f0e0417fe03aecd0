import type { Producto, Servicio } from '../database/tables'
import { SelectVariantModal } from '../products/variants/SelectVariantModal'
import { ElegirVarianteKitModal } from './ElegirVarianteKitModal'
import type { useAddToCart } from './useAddToCart'

interface GoodsQuestionProps extends Pick<ReturnType<typeof useAddToCart>, 'add' | 'question' | 'ask'> {
  tiendaId: string
  /** What the goods were found by. */
  search: string
  addProduct: (product: Producto | Servicio, selectedVariants?: Record<string, string>) => unknown
  /** All variants at once are in the cart. Without it each one is added as if it were picked alone. */
  onAllAdded?: () => void
}

/** Asks what has to be known before something enters a cart: which variant it is, or what a kit is made of. */
export function GoodsQuestion(props: GoodsQuestionProps) {
  const { question, ask, add, tiendaId, search, addProduct, onAllAdded } = props
  const { parentProduct, kitProduct } = question
  const close = () => ask({})
  return (
    <>
      <SelectVariantModal
        visible={!!parentProduct}
        parentProduct={parentProduct}
        activeStoreId={tiendaId}
        searchQuery={search}
        onSelectVariant={add}
        onSelectAllVariants={
          onAllAdded &&
          ((variants) => {
            for (const variant of variants) addProduct(variant)
            onAllAdded()
          })
        }
        onClose={close}
      />
      {kitProduct && (
        <ElegirVarianteKitModal
          kitProduct={kitProduct}
          tiendaId={tiendaId}
          onConfirm={(selectedVariants) => {
            addProduct(kitProduct, selectedVariants)
            close()
          }}
          onCancel={close}
        />
      )}
    </>
  )
}
