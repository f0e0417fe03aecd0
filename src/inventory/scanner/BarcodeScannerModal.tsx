import { StackActions, useNavigation } from '@react-navigation/native'
import { attempt, showAlert } from '../../ui'
import { findByBarcode } from '../catalogue/barcodes'
import { Scanner } from './Scanner'
import { useScannerVisit } from './useScannerVisit'

/** Reads a code for the page that opened it, or opens the product that bears it. */
export function BarcodeScannerModal() {
  const navigation = useNavigation()
  const openProduct = async (code: string) => {
    const producto = await findByBarcode(code)
    if (!producto) {
      return showAlert('Producto no encontrado', `No se encontró ningún producto con el código "${code}".`)
    }
    // In place of the scanner: from the product one goes back to the inventory.
    navigation.dispatch(
      producto.isKit
        ? StackActions.replace('CrearKit', { kitId: producto.id })
        : StackActions.replace('Producto', { productoId: producto.id }),
    )
  }
  const onCode = useScannerVisit((code) =>
    attempt('Ocurrió un error al buscar el producto.', () => openProduct(code)),
  )
  return (
    <Scanner
      title="Escanear Código de Barras"
      problems={{ refused: 'Permiso de cámara denegado.', missing: 'Cámara no disponible.' }}
      onCode={onCode}
    />
  )
}
