import type { Page } from '@playwright/test'
import { lupita, register, signIn } from './account'
import { expect, test } from './device'
import { openSection, openSettings, press, setUpBusiness } from './shop'

const daysAgo = (days: number) => Date.now() - days * 86_400_000

/** What another app knows of a small café. */
const data = {
  products: [
    { id: 'p1', name: 'Café de olla', retailPrice: 45, purchasePrice: 20, barcodes: ['7501'], stock: 12 },
    { id: 2, name: 'Concha', price: 15.5, stock: 30 },
  ],
  documents: [
    {
      ...{ id: 'd1', type: 'Documento saliente', date: { seconds: Math.round(daysAgo(1) / 1000) } },
      ...{ totalCost: 90, totalUnits: 2, items: [{ productId: 'p1', quantity: 2, price: 45 }] },
    },
    {
      ...{ id: 'd2', type: 'Documento entrante', status: 'Completado', date: daysAgo(2) },
      ...{ totalCost: 200, totalUnits: 10, items: [{ productId: 'p1', quantity: 10, price: 20 }] },
    },
  ],
  bills: [{ id: 1, name: 'Luz', amount: 350.5, date: daysAgo(1) }],
}
const file = {
  name: 'cafeteria.json',
  mimeType: 'application/json',
  buffer: Buffer.from(JSON.stringify({ metadata: { version: 1 }, data })),
}

async function importFile(page: Page) {
  await openSettings(page, 'Importar Datos')
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: /^Archivo .json/ }).click()
  await (await chooser).setFiles(file)
  await expect(page.getByText('Importar Productos (2 encontrados)')).toBeVisible()
  await press(page, 'Iniciar Importación')
  await expect(page.getByText('La importación de datos se completó correctamente.')).toBeVisible()
  await press(page, 'OK')
}

/** All that the sections of the menu tell about the shop. */
async function expectFigures(page: Page) {
  await openSection(page, 'Inventario')
  await expect(page.getByText(/^Café de olla.*\$45\.00.*\$20\.00.*12/)).toBeVisible()
  await expect(page.getByText(/^Concha.*\$15\.50.*30/)).toBeVisible()
  await openSection(page, 'Movimientos')
  const documents = page.getByRole('button', { name: /#000\d{3}/ })
  await expect(documents).toHaveText([/Comprobación.*\$240\.00/, /Venta.*\$90\.00/, /Compra.*\$200\.00/])
  await openSection(page, 'Gastos')
  await expect(page.getByText('$350.50').filter({ visible: true })).toHaveCount(1)
}

test('a shopkeeper brings along what another app knows, and may do so twice', async ({ device }) => {
  const computer = await device({ size: 'wide' })
  await register(computer, lupita)
  await setUpBusiness(computer, 'Cafetería Luna')
  await importFile(computer)
  await expectFigures(computer)
  await importFile(computer)
  await expectFigures(computer)

  const tablet = await device({ size: 'wide' })
  await signIn(tablet, lupita)
  await expectFigures(tablet)
})
