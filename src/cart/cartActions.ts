import { addProduct, type Cart, removeProduct, setPrice, setQuantity } from './saleCart'

/** Makes actions out of functions that take a cart and give the next one, for whatever has a cart. */
export const cartChanger =
  <State extends { cartItems: Cart }>(setState: (change: (state: State) => State) => void) =>
  <Args extends unknown[]>(change: (cart: Cart, ...args: Args) => Cart) =>
  (...args: Args) =>
    setState((state) => ({ ...state, cartItems: change(state.cartItems, ...args) }))

/** What people do with the lines of every document. */
export const cartActions = (changeCart: ReturnType<typeof cartChanger>) => ({
  addProduct: changeCart(addProduct),
  removeProduct: changeCart(removeProduct),
  setManualQuantity: changeCart(setQuantity),
  updatePrice: changeCart(setPrice),
})
