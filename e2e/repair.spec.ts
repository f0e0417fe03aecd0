import type { Page } from '@playwright/test'
import { signIn } from './account'
import { openShopInCloud } from './counterShop'
import { expect, test } from './device'
import { openNew } from './selling'
import { chooseFile, fill, openSection, press } from './shop'

const lupita = { name: 'Lupita Ríos', email: 'lupita@correo.mx' }

/** Over the dots 1, 4, 7 and 8. */
async function drawPattern(page: Page) {
  const grid = page.getByRole('img', { name: /^Patrón/ })
  await grid.scrollIntoViewIfNeeded()
  const { x, y, width } = (await grid.boundingBox())!
  const at = (column: number, row: number) =>
    [x + width * (0.14 + column * 0.36), y + width * (0.14 + row * 0.36)] as const
  await page.mouse.move(...at(0, 0))
  await page.mouse.down()
  await page.mouse.move(...at(0, 1), { steps: 5 })
  await page.mouse.move(...at(0, 2), { steps: 5 })
  await page.mouse.move(...at(1, 2), { steps: 5 })
  await page.mouse.up()
}

test('a phone is repaired, paid at two tills, delivered and taken back', async ({ cloud, device }) => {
  test.slow()
  await openShopInCloud(cloud, lupita)
  const phone = await device()
  const counter = await device({ size: 'wide' })
  for (const page of [phone, counter]) await signIn(page, lupita)

  await openNew(phone, 'Recibo de Taller')
  await fill(phone, 'Escribe el nombre o teléfono...', 'rosa')
  await phone.getByRole('button', { name: /^Rosa Elena Cruz/ }).click()
  await fill(phone, 'Marca / Modelo', 'Nopal X20')
  await phone.getByRole('radio', { name: 'Patrón' }).click()
  await drawPattern(phone)
  await expect(phone.getByText('Secuencia: 1-4-7-8')).toBeVisible()
  await fill(phone, 'Falla Reportada por el Cliente', 'Pantalla rota')
  await chooseFile(phone, 'Galería', 'src/assets/icon.png')
  await press(phone, 'Adjuntar Foto')
  await fill(phone, 'Buscar refacción o pieza en inventario...', 'filtro')
  await phone.getByRole('button', { name: /^Filtros de papel/ }).click()
  await fill(phone, 'Total Estimado ($)', '800')
  await fill(phone, 'Anticipo / Abono ($)', '200')
  await press(phone, 'Guardar y Generar Recibo')
  await expect(phone.getByText('Orden #00001')).toBeVisible()

  await phone.context().route('https://wa.me/**', (route) => route.fulfill({ body: '' }))
  const opened = phone.context().waitForEvent('page')
  await press(phone, 'WhatsApp')
  const chat = await opened
  await chat.waitForURL(/wa\.me\/5214425550134\?text=.*00001/s)
  expect(decodeURIComponent(chat.url())).not.toContain('1-4-7-8')
  await chat.close()

  await counter.getByRole('link', { name: 'Planes de Pago' }).click()
  await counter.getByRole('button', { name: /Rosa Elena Cruz.*Pendiente/ }).click()
  await press(counter, 'Agregar Nuevo Abono')
  await fill(counter, 'Monto a abonar', '100')
  await press(counter, 'Transferencia')
  await press(counter, 'Confirmar Abono')
  await expect(phone.getByText('Saldo Pendiente por Liquidar:$500.00')).toBeVisible()

  await press(phone, 'Listo')
  await press(phone, 'Entregado')
  await press(phone, 'Tarjeta')
  await press(phone, 'Confirmar Entrega')
  await expect(phone.getByText('Garantía vigente (30 días)')).toBeVisible()

  // It fails again: half the money goes back, out of the till.
  await press(counter, 'Ver Recibo Completo de Taller')
  await press(counter, 'Aplicar Devolución del Equipo')
  await fill(counter, 'Motivo / Diagnóstico Técnico', 'Falla de nuevo')
  await press(counter, 'Reembolso Parcial')
  await fill(counter, 'Monto a Devolver al Cliente ($)', '400')
  await press(counter, 'Confirmar Cancelación')

  for (const page of [phone, counter]) {
    await expect(page.getByText('Orden Cancelada / Devuelta')).toBeVisible()
    await press(page, 'Volver')
  }
  await expect(counter.getByText('Cancelado', { exact: true })).toBeVisible()
  await press(counter, 'Volver')

  for (const page of [phone, counter]) {
    await openSection(page, 'Caja')
    // 200 in cash at the reception, 400 back; the rest came by card and transfer.
    await expect(page.getByText('Efectivo Esperado-$200.00')).toBeVisible()
    await openSection(page, 'Inventario')
    // The part stays in the device.
    await expect(page.getByText('Stock:29')).toBeVisible()
  }
})
