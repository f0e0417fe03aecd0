import type { ComponentProps } from 'react'
import { CartPage } from '../../cart/CartPage'
import { formatMoney } from '../../lib/money'
import { MainAction } from '../../ui'
import { Cart } from './Cart'

interface CartStepProps
  extends Omit<ComponentProps<typeof CartPage>, 'searchLabel' | 'action' | 'children'>,
    ComponentProps<typeof Cart> {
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
          onPress={onCheckout}
        />
      }
    >
      <Cart sale={sale} header={header} onEditDiscount={onEditDiscount} />
    </CartPage>
  )
}
