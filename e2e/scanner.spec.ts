import { lupita, register } from './account'
import { filmBarcode } from './barcodeFilm'
import { expect, test } from './device'
import { fill, openSection, press, setUpBusiness } from './shop'

test('the camera reads a barcode above an open form, and without a camera it can be typed', async ({
  device,
}, info) => {
  const film = info.outputPath('camera.y4m')
  await filmBarcode(film, '7501055363278')
  const phone = await device({ camera: film })
  await register(phone, lupita)
  await setUpBusiness(phone, 'Papelería El Lápiz')
  await openSection(phone, 'Inventario')
  await press(phone, 'Escanear código')
  await expect(phone.getByText('No se encontró ningún producto con el código "7501055363278".')).toBeVisible()
  await press(phone, 'OK')
  await press(phone, 'Volver')

  await press(phone, 'Agregar')
  await phone.getByRole('button', { name: /^Nuevo Producto/ }).click()
  await fill(phone, 'Nombre del Artículo', 'Lápiz HB')
  await press(phone, 'Escanear código')
  const code = phone.getByRole('textbox', { name: 'Código de Barras' })
  await expect(code).toHaveValue('7501055363278')

  await phone.context().clearPermissions()
  await press(phone, 'Escanear código')
  await expect(phone.getByText('Se necesita permiso para usar la cámara.')).toBeVisible()
  await fill(phone, 'Código de barras', 'LAP-1')
  await press(phone, 'Usar código')
  await expect(code).toHaveValue('LAP-1')
  await fill(phone, 'Precio Público', '8')
  await press(phone, 'Guardar Artículo')
  await expect(phone.getByRole('button', { name: 'Lápiz HB' })).toBeVisible()
})
