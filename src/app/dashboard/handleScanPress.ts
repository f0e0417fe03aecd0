import { findByBarcode } from '../../inventory/catalogue/barcodes'
import { useScannerStore } from '../../inventory/useScannerStore'
import { showAlert } from '../../ui'
import { navigate } from '../../ui/navigation'

/** Reads a barcode with the camera and opens its product. */
export function handleScanPress() {
  useScannerStore.getState().setOnScanSuccess(openScanned)
  navigate('BarcodeScanner')
}

async function openScanned(code: string) {
  try {
    const producto = await findByBarcode(code)
    if (producto) navigate('PreviewProductModal', { productoId: producto.id })
    else {
      await showAlert('Producto no encontrado', `No se encontró ningún producto con el código: ${code}`)
    }
  } catch (error) {
    console.error('Error searching scanned product', error)
    await showAlert('Error', 'Ocurrió un error al buscar el producto.')
  }
}
