import { useEffect, useEffectEvent, useState } from 'react'
import { useProductStock } from '../database/stock/useProductStock'
import { isService, type Producto, type Servicio } from '../database/tables'
import { isAmount } from '../lib/amounts'
import { showAlert } from '../ui'
import { usePicture } from './catalogue/usePicture'

const buttonTexts = {
  venta: 'Agregar a la Venta',
  compra: 'Agregar a la Compra',
  comprobacion: 'Agregar a la Comprobación',
  transferencia: 'Agregar a la Transferencia',
}

interface AddProductOptions {
  /** None while the sheet is closed. */
  product: Producto | Servicio | null
  /** The store whose stock is shown. */
  activeStoreId: string | null
  screenType?: keyof typeof buttonTexts
  onAddProduct: (product: Producto | Servicio, quantity: number, price: number) => void
  onClose: () => void
}

interface Line {
  /** The product, document and store that quantity and price were proposed for. */
  line: string
  quantity: number
  price: number | undefined
}

/**
 * For a sheet that adds one product or service to a document: `quantity` belongs to a `QuantityField`, `price` to an
 * `AmountField`.
 */
export function useAddProductModalLogic(options: AddProductOptions) {
  const { product, activeStoreId, screenType = 'venta', onAddProduct, onClose } = options
  /** It moves stock, and its lines are priced at cost. */
  const isCompraType = screenType !== 'venta'
  const hasStock: boolean = product !== null && !isService(product)
  const { stock, isIlimitado, isLoading } = useProductStock(hasStock ? product?.id : null, activeStoreId)

  const line = [product?.id, screenType, activeStoreId].join()
  const cost = isCompraType ? product?.precioCompraPromedio : product?.precioPublico
  const proposal: Line = { line, quantity: 1, price: cost ?? 0 }
  const [typed, setTyped] = useState(proposal)
  if (typed.line !== line) setTyped(proposal)
  const { quantity, price } = typed

  const refused = isIlimitado && isCompraType ? line : undefined
  const refuse = useEffectEvent(() => {
    void showAlert('No se puede generar este documento para un producto con stock ilimitado.')
    onClose()
  })
  useEffect(() => {
    if (refused) refuse()
  }, [refused])

  const imageUri = usePicture(product)
  const handleAdd = () => {
    if (!product) return
    if (quantity <= 0 || !isAmount(price)) {
      return void showAlert('Por favor, introduce una cantidad y un precio válidos.')
    }
    onAddProduct(product, quantity, price)
    onClose()
  }
  return {
    quantity,
    setQuantity: (quantity: number) => setTyped({ ...typed, quantity }),
    price,
    setPrice: (price: number | undefined) => setTyped({ ...typed, price }),
    isIlimitado,
    isCompraType,
    labelText: isCompraType ? 'Precio de Compra' : 'Precio Unitario',
    buttonText: buttonTexts[screenType],
    stockDisponible: isIlimitado ? '∞' : (stock ?? (isLoading ? 'Calculando...' : 'N/A')),
    imageUri,
    handleAdd,
  }
}
