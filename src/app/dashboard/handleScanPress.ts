import { findByBarcode } from '../../inventory/catalogue/barcodes'
import { useScannerStore } from '../../inventory/useScannerStore'
import { attempt, showAlert } from '../../ui'
import { navigate } from '../../ui/navigation'

/** Reads a barcode with the camera and opens its product. */
export function handleScanPress() {
  useScannerStore.getState().setOnScanSuccess(openScanned)
  navigate('BarcodeScanner')
}

const openScanned = (code: string) =>
  attempt('Ocurrió un error al buscar el producto.', async () => {
    const producto = await findByBarcode(code)
    if (producto) return navigate('PreviewProductModal', { productoId: producto.id })
    await showAlert('Producto no encontrado', `No se encontró ningún producto con el código: ${code}`)
  })
