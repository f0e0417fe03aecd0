import { pickFromGallery } from '../../device/pickImage'
import { showAlert } from '../../ui'

/** Lets the user choose a picture of the gallery, and says so itself when that fails. Null when there is none. */
export async function choosePhoto(): Promise<string | null> {
  try {
    return await pickFromGallery()
  } catch (error) {
    console.error('[choosePhoto]', error)
    void showAlert('Error', 'No se pudo seleccionar la imagen')
    return null
  }
}
