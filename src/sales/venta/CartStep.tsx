import type { ComponentProps } from 'react'
import { CartPage } from '../../cart/CartPage'
import { formatMoney } from '../../lib/money'
import { MainAction } from '../../ui'
import { Cart } from './Cart'
import { PromotionsNotice } from './PromotionsNotice'
import type { VentasLogic } from './useVentasLogic'

interface CartStepProps
  extends Omit<ComponentProps<typeof CartPage>, 'searchLabel' | 'action' | 'children'>,
    ComponentProps<typeof Cart> {
  sale: VentasLogic
  total: number
  onCheckout: () => void
}

/** The goods of a sale, and the way to its payment. */
export function CartStep({ sale, header, onEditDiscount, total, onCheckout, ...page }: CartStepProps) {
  return (
    <CartPage
      {...page}
      searchLabel="Buscar por nombre o código..."
      action={
        <MainAction
          label="Cobrar"
          money={formatMoney(total)}
          disabled={!sale.cartItems.length}
          busy={!sale.isPriced && sale.cartItems.length > 0}
          onPress={onCheckout}
        />
      }
    >
      <Cart
        sale={sale}
        header={
          <>
            {header}
            <PromotionsNotice sale={sale} />
          </>
        }
        onEditDiscount={onEditDiscount}
      />
    </CartPage>
  )
}
