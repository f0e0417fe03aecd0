import type { Producto, Servicio } from '../database/tables'
import { SelectVariantModal } from '../products/variants/SelectVariantModal'
import { ElegirVarianteKitModal } from './ElegirVarianteKitModal'
import type { useAddToCart } from './useAddToCart'

interface GoodsQuestionProps extends Pick<ReturnType<typeof useAddToCart>, 'add' | 'question' | 'ask'> {
  tiendaId: string
  /** The text that the goods were searched by. */
  search: string
  addProduct: (product: Producto | Servicio, selectedVariants?: Record<string, string>) => unknown
  /** Called when "Agregar todas" has put all variants into the cart. Without it each one goes through `add`. */
  onAllAdded?: () => void
}

/** Asks which variant of a product, or which variants of a kit's parts, are to enter the cart. */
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
