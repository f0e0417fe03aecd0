import { shareOpen } from '../../device/share'
import { showAlert } from '../../ui'

/** Offers a file to other apps, and tells the user when that fails. */
export async function shareFile(
  address: string,
  title: string,
  message: string,
  filename: string,
): Promise<void> {
  try {
    await shareOpen({ url: address, title, message, filename })
  } catch (error) {
    console.error('[shareFile]', error)
    void showAlert('Error', 'No se pudo compartir.')
  }
}
