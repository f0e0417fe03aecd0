import type { Page } from '@playwright/test'
import { openShopOnBoth } from './counterShop'
import { expect, test } from './device'
import { openPlans } from './selling'
import { chooseFile, fill, openSection, openSettings, press } from './shop'

/** The amount beside or below its name. */
const shows = (page: Page, label: string, amount: string) =>
  expect(page.getByText(`${label}${amount}`, { exact: false }).first()).toBeVisible()

async function takePhoto(page: Page) {
  await chooseFile(page, 'Galería', 'src/assets/icon.png')
  await press(page, 'Adjuntar Foto')
}

/** Down the left side and along the foot of the grid. */
async function drawPattern(page: Page) {
  await page.getByRole('radio', { name: 'Patrón' }).click()
  const grid = page.getByRole('img', { name: 'Patrón vacío' })
  await grid.scrollIntoViewIfNeeded()
  const { x, y, width } = (await grid.boundingBox())!
  const dots = [1, 4, 7, 8, 9].map((dot) => [(dot - 1) % 3, Math.floor((dot - 1) / 3)] as const)
  for (const [index, [column, row]] of dots.entries()) {
    await page.mouse.move(x + (width * (2 * column + 1)) / 6, y + (width * (2 * row + 1)) / 6, { steps: 4 })
    if (!index) await page.mouse.down()
  }
  await page.mouse.up()
  await expect(page.getByRole('img', { name: 'Patrón 1-4-7-8-9' })).toBeVisible()
}

/** Gives the address of the chat that opens, with its message. */
async function sendWhatsApp(page: Page) {
  const opened = page.context().waitForEvent('page')
  await press(page, 'WhatsApp')
  const chat = await opened
  await chat.waitForURL(/wa\.me/)
  const url = decodeURIComponent(chat.url())
  await chat.close()
  return url
}

test('a repair goes from the counter into the warranty, and every device knows what it has brought', async ({
  cloud,
  device,
}) => {
  test.slow()
  const { phone, counter } = await openShopOnBoth(cloud, device)

  // A café that begins to repair what it sells.
  await openSettings(counter, 'Empresa')
  await counter.getByRole('button', { name: /^Talleres/ }).click()
  await counter.getByRole('switch', { name: 'Activar Módulo de Taller' }).click()
  await press(counter, 'Guardar Configuración')
  await press(counter, 'OK')
  await press(counter, 'Volver')
  await press(phone, 'Abrir menú')
  await phone.getByRole('link', { name: 'Taller' }).click()
  await press(phone, 'Nuevo Recibo')
  await phone.getByRole('textbox', { name: 'Escribe el nombre o teléfono...' }).fill('rosa')
  await phone.getByRole('button', { name: /Rosa Elena Cruz/ }).click()
  await fill(phone, 'Tipo de Equipo', 'Cafetera')
  await fill(phone, 'Marca / Modelo', 'Olmo 12')
  await drawPattern(phone)
  await fill(phone, 'Falla Reportada por el Cliente', 'No calienta')
  await takePhoto(phone)
  await fill(phone, 'Buscar refacción o pieza en inventario...', 'taza')
  await phone.getByRole('button', { name: /^Taza de barro/ }).click()
  await fill(phone, 'Total Estimado ($)', '900')
  await fill(phone, 'Anticipo / Abono ($)', '100')
  await press(phone, 'Guardar y Generar Recibo')
  await expect(phone.getByRole('heading', { name: 'Orden #00001' })).toBeVisible()

  await phone.context().route('https://wa.me/**', (route) => route.fulfill({ body: '' }))
  const receipt = await sendWhatsApp(phone)
  expect(receipt).toContain('#00001')
  expect(receipt).not.toContain('1-4-7')

  await press(phone, 'Agregar')
  await fill(phone, 'Buscar por nombre o código de barras...', 'filtro')
  await phone.getByRole('button', { name: /Filtros de papel/ }).click()
  await expect(phone.getByRole('group', { name: 'Cantidad de Filtros de papel' })).toBeVisible()
  await press(phone, 'Abonar')
  await fill(phone, 'Monto del Abono ($)', '200')
  await press(phone, 'Guardar Abono')
  await shows(phone, 'Saldo Pendiente por Liquidar:', '$600.00')

  await openPlans(counter)
  await counter.getByRole('button', { name: /Rosa Elena Cruz.*Pendiente/ }).click()
  await press(counter, 'Agregar Nuevo Abono')
  await fill(counter, 'Monto a abonar', '200')
  await press(counter, 'Confirmar Abono')
  await shows(phone, 'Saldo Pendiente por Liquidar:', '$400.00')

  await press(phone, 'Listo')
  expect(await sendWhatsApp(phone)).toMatch(/wa\.me\/524425550134\?text=.*Cafetera - Olmo 12.*\$400\.00/s)

  await press(phone, 'Entregado')
  await press(phone, 'Tarjeta')
  await press(phone, 'Confirmar Entrega')
  await expect(phone.getByRole('button', { name: 'Aplicar Devolución del Equipo' })).toBeVisible()

  // It fails again: half the money goes back, out of the till.
  await press(counter, 'Ver Recibo Completo de Taller')
  await press(counter, 'Aplicar Devolución del Equipo')
  await fill(counter, 'Motivo / Diagnóstico Técnico', 'Volvió a fallar')
  await press(counter, 'Reembolso Parcial')
  await fill(counter, 'Monto a Devolver al Cliente ($)', '450')
  await press(counter, 'Confirmar Cancelación')

  for (const page of [phone, counter]) {
    await expect(page.getByText('Orden Cancelada / Devuelta')).toBeVisible()
    await shows(page, 'Total Abonado por Cliente:', '$900.00')
    await shows(page, 'Saldo Pendiente por Liquidar:', '$0.00')
    await press(page, 'Volver')
    if (page === counter) await press(page, 'Volver')
    // 500 came in cash, 400 by card, and half of it all was paid back.
    await openSection(page, 'Caja')
    await shows(page, 'Efectivo Esperado', '$50.00')
    await shows(page, 'Tarjetas Esperado', '$400.00')
    await openSection(page, 'Inventario')
    await expect(page.getByText(/Filtros de papel.*Stock:\s*29/).first()).toBeVisible()
    await expect(page.getByText(/Taza de barro.*Stock:\s*11/).first()).toBeVisible()
    await openPlans(page)
    await press(page, 'Planes Archivados')
    await expect(page.getByRole('button', { name: /Rosa Elena Cruz.*Cancelado/ })).toBeVisible()
  }
})
