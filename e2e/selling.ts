import type { Page } from '@playwright/test'
import { fill, isPhone, openSection, press } from './shop'

/** Begins a new document on a phone: a sale, a purchase or another kind. */
export async function openNew(page: Page, kind: string) {
  await press(page, 'Nuevo')
  await page.getByRole('menuitem', { name: 'Nuevo Movimiento' }).click()
  await press(page, kind)
}

/** Types into the search of a sale, or of another document by its label. */
export async function search(page: Page, text: string, label = 'Buscar por nombre o código...') {
  if (isPhone(page)) await press(page, label)
  await fill(page, isPhone(page) ? 'Buscar producto...' : label, text)
}
export const pick = (page: Page, name: RegExp) => page.getByRole('button', { name }).click()
export const add = async (page: Page, text: string, name: RegExp, label?: string) => {
  await search(page, text, label)
  await pick(page, name)
}
export const chooseCliente = async (page: Page, nombre: RegExp) => {
  await press(page, 'Añadir Cliente')
  await pick(page, nombre)
}

/** Sells a bag of coffee, on a phone, that the customer pays later. */
export async function sellOnPlan(phone: Page, kind: 'Crédito' | 'Apartado', cliente: RegExp) {
  await openNew(phone, 'Venta')
  await add(phone, 'coatepec', /Café de Coatepec/)
  await chooseCliente(phone, cliente)
  await press(phone, 'Cobrar $80.00')
  await phone.getByRole('radio', { name: kind }).click()
  await press(phone, 'Confirmar Pago')
  await press(phone, 'Nueva Venta')
  await press(phone, 'Volver')
}

export async function openPlans(page: Page) {
  if (!isPhone(page)) return page.getByRole('link', { name: 'Planes de Pago' }).click()
  await openSection(page, 'Movimientos')
  await page.getByRole('tab', { name: 'Planes de Pago' }).click()
}

/**
 * Types a code as a scanner does that is held in the hand: a key every 5 ms, and Enter. Playwright's own keyboard takes
 * as long as the machine lets it.
 */
export async function scan(page: Page, code: string) {
  const keyboard = await page.context().newCDPSession(page)
  const begun = Date.now() / 1000
  const keys = [...code, 'Enter']
  for (const [index, key] of keys.entries()) {
    const text = key === 'Enter' ? '\r' : key
    const timestamp = begun + index * 0.005
    const windowsVirtualKeyCode = text.charCodeAt(0)
    for (const type of ['keyDown', 'keyUp'] as const) {
      await keyboard.send('Input.dispatchKeyEvent', {
        type,
        key,
        windowsVirtualKeyCode,
        timestamp,
        text: type === 'keyDown' ? text : undefined,
      })
    }
  }
  await keyboard.detach()
}
