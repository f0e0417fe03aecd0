import { pickFromGallery } from '../../device/pickImage'
import { showAlert } from '../../ui'

/** Lets the user choose a picture of the gallery. Null when he chose none, or when that failed, which he is told. */
export async function choosePhoto(): Promise<string | null> {
  try {
    return await pickFromGallery()
  } catch (error) {
    console.error('[choosePhoto]', error)
    void showAlert('Error', 'No se pudo seleccionar la imagen')
    return null
  }
}
