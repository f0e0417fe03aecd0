import { StackActions, useNavigation } from '@react-navigation/native'
import { showAlert } from '../../ui'
import { findByBarcode } from '../catalogue/barcodes'
import { Scanner } from './Scanner'
import { useScannerVisit } from './useScannerVisit'

/** Reads a code for the page that opened it, or opens the product that bears it. */
export function BarcodeScannerModal() {
  const navigation = useNavigation()
  const onCode = useScannerVisit(async (code) => {
    try {
      const producto = await findByBarcode(code)
      if (!producto) {
        return await showAlert(
          'Producto no encontrado',
          `No se encontró ningún producto con el código "${code}".`,
        )
      }
      // In its place: from the product one goes back to the inventory.
      navigation.dispatch(
        producto.isKit
          ? StackActions.replace('CrearKit', { kitId: producto.id })
          : StackActions.replace('Producto', { productoId: producto.id }),
      )
    } catch (error) {
      console.error('Error querying barcode scanner:', error)
      await showAlert('Error', 'Ocurrió un error al buscar el producto.')
    }
  })
  return (
    <Scanner
      title="Escanear Código de Barras"
      problems={{ refused: 'Permiso de cámara denegado.', missing: 'Cámara no disponible.' }}
      onCode={onCode}
    />
  )
}
