import { lupita } from './account'
import { openShopOnBoth } from './counterShop'
import { expect, test } from './device'
import { sellOnPlan } from './selling'
import { chooseFile, fill, openSettings, press } from './shop'

const PICTURE = 'src/assets/icon.png'

test('a shop gets a new name and logo, and its owner a new photo, on every device', async ({
  cloud,
  device,
}) => {
  test.slow()
  const { phone, counter } = await openShopOnBoth(cloud, device)

  await sellOnPlan(phone, 'Apartado', /Rosa/)

  await openSettings(phone, 'Empresa')
  await phone.getByRole('button', { name: /^Datos de la empresa/ }).click()
  await fill(phone, 'Nombre de la empresa', 'Café Luna')
  await chooseFile(phone, 'Logo de la Empresa', PICTURE)
  await press(phone, 'Guardar Datos')
  await expect(phone.getByText('Datos de la empresa actualizados correctamente')).toBeVisible()
  await press(phone, 'OK')
  await press(phone, 'Volver')
  await phone.getByRole('button', { name: new RegExp(lupita.email) }).click()
  await fill(phone, 'Nombre Completo', 'Guadalupe Ríos')
  await chooseFile(phone, 'Cambiar foto', PICTURE)
  await expect(phone.locator('img[src*="profile_images"]').first()).toBeAttached()
  await press(phone, 'Volver')
  await expect(phone.getByRole('button', { name: /Guadalupe Ríos/ })).toBeVisible()

  // The menu of the other device has the new name and picture, and so do the tickets of customers.
  await expect(counter.getByRole('button', { name: 'Café Luna Seleccionar tienda' })).toBeVisible()
  await expect(counter.locator('img[src*="empresa_logo"]').first()).toBeAttached()
  await counter.getByRole('link', { name: 'Planes de Pago' }).click()
  await counter.getByRole('button', { name: /Rosa Elena Cruz/ }).click()
  await press(counter, 'Compartir ticket')
  const ticket = counter.getByRole('dialog', { name: 'Ticket de Pago' })
  await expect(ticket.getByText('Café Luna')).toBeVisible()
  await expect(ticket.locator('img[src*="empresa_logo"]')).toBeAttached()
  await press(counter, 'Cerrar')
  await press(counter, 'Volver')
  await counter.getByRole('link', { name: 'Configuración' }).click()
  await counter.getByRole('button', { name: new RegExp(lupita.email) }).click()
  await expect(counter.getByRole('textbox', { name: 'Nombre Completo' })).toHaveValue('Guadalupe Ríos')
  await expect(counter.locator('img[src*="profile_images"]').first()).toBeAttached()
})
