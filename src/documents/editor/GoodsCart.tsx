import { type ComponentProps, type ReactNode, useCallback } from 'react'
import { CartList } from '../../sales/cart/CartList'
import { ProductCard } from '../../sales/cart/ProductCard'
import type { SaleCartItem } from '../../sales/cart/saleCart'
import { Filters } from '../../ui'

interface GoodsCartProps {
  items: readonly SaleCartItem[]
  /** "de la compra" */
  from: string
  setManualQuantity: (productId: string, quantity: number) => void
  /** Missing where the user may not know what things cost. */
  updatePrice?: (productId: string, price: number) => void
  removeProduct: (productId: string) => void
  /** Above the lines: the other side of the document, and its details. */
  chips: ReactNode
  empty: ComponentProps<typeof CartList>['empty']
}

/** Goods with their quantities and prices. */
export function GoodsCart(props: GoodsCartProps) {
  const { items, from, setManualQuantity, updatePrice, removeProduct, chips, empty } = props
  const draw = useCallback(
    (item: SaleCartItem, isOneLine: boolean) => (
      <ProductCard
        item={item}
        isWide={isOneLine}
        from={from}
        onQuantityChange={setManualQuantity}
        onPriceChange={updatePrice}
        onRemove={removeProduct}
      />
    ),
    [from, setManualQuantity, updatePrice, removeProduct],
  )
  return <CartList items={items} renderItem={draw} header={<Filters>{chips}</Filters>} empty={empty} />
}
