import { allowCamera } from '../../device/cameraAccess'
import { type ImageRequest, isCameraAllowed, pickImage } from '../../device/pickImage'
import { confirm, showAlert } from '../../ui'

/** A new photo, or null when there is none. Whoever has refused the camera reads why it stays closed, and can allow it. */
export async function takePhoto(request?: Omit<ImageRequest, 'useCamera'>): Promise<string | null> {
  if (!(await isCameraAllowed()) && !(await askForCamera())) return null
  return pickImage({ ...request, useCamera: true })
}

const askForCamera = async () =>
  (await confirm('Sin permiso para la cámara', 'Quimbo necesita tu permiso para tomar fotos.', {
    action: 'Dar Permiso',
    cancel: 'Ahora no',
  })) && allowCameraOrTell('o elige una foto de la galería')

/** Sends the user where he can allow the camera. Where it stays blocked he reads so, with what he can do instead. */
export async function allowCameraOrTell(otherwise: string): Promise<boolean> {
  if (await allowCamera()) return true
  await showAlert(
    'La cámara sigue bloqueada',
    `Permítela en los ajustes de tu teléfono o navegador, ${otherwise}.`,
  )
  return false
}
