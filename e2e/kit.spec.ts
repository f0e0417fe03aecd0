import type { Page } from '@playwright/test'
import { lupita, signIn } from './account'
import { openShopInCloud } from './counterShop'
import { expect, test } from './device'
import { fill, openSection, press } from './shop'

const addPart = async (page: Page, text: string, name: RegExp) => {
  await fill(page, 'Buscar producto para agregar...', text)
  await page.getByRole('button', { name }).click()
}
const save = async (page: Page) => {
  await press(page, 'Guardar Kit de Productos')
  await press(page, 'Aceptar')
}

test('a kit has as many pieces as its parts allow, on all devices', async ({ cloud, device }) => {
  test.slow()
  await openShopInCloud(cloud)
  const phone = await device()
  const counter = await device({ size: 'wide' })
  for (const page of [phone, counter]) {
    await signIn(page, lupita)
    await openSection(page, 'Inventario')
  }
  const expectStock = async (stock: number) => {
    for (const page of [phone, counter]) {
      await fill(page, 'Buscar por nombre, descripcion o codigo...', 'desayuno')
      await expect(page.locator('#root')).toContainText(new RegExp(`Desayuno.*Stock:${stock}(?!\\d)`))
    }
  }

  // A kit of a coffee, two mugs and a blue shirt. There are 40, 12 and 5 of them, so the shirts allow five kits.
  await press(phone, 'Agregar')
  await phone.getByRole('button', { name: /^Nuevo Kit/ }).click()
  await fill(phone, 'Nombre del Kit', 'Desayuno')
  await phone.getByRole('combobox', { name: /^Categoría/ }).click()
  await press(phone, '+ Nueva Categoría...')
  await fill(phone, 'Nueva Categoría', 'Regalos')
  await press(phone, 'Guardar')
  await expect(phone.getByRole('combobox', { name: 'Categoría: Regalos' })).toBeVisible()
  await addPart(phone, 'cafe', /^Café/)
  await addPart(phone, 'taza', /^Taza/)
  await addPart(phone, 'playera', /^Playera/)
  await phone.getByRole('group', { name: 'Cantidad de Taza de barro' }).getByLabel('Uno más').click()
  await fill(phone, 'Precio al Público', '250')
  await save(phone)
  await expectStock(5)

  // With a shirt of any colour, the 12 mugs allow six kits.
  await counter.getByRole('button', { name: /^Desayuno/ }).click()
  await counter.getByRole('combobox', { name: /^Variante requerida/ }).click()
  await press(counter, 'Cualquier Variante (Elegir en POS)')
  await save(counter)
  await expectStock(6)

  await counter.getByRole('link', { name: 'Venta POS' }).click()
  await fill(counter, 'Buscar por nombre o código...', 'desayuno')
  await counter.getByRole('button', { name: /^Desayuno/ }).click()
  await press(counter, 'Agregar al Carrito')
  await press(counter, 'Cobrar $250.00')
  await press(counter, '$500')
  await press(counter, 'Confirmar Pago')
  await press(counter, 'Nueva Venta')
  await openSection(counter, 'Inventario')
  await expectStock(5)
})
