import type { Page } from '@playwright/test'
import { expect } from './device'

export const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

export const fill = (page: Page, name: string, text: string) =>
  page.getByRole('textbox', { name, exact: true }).fill(text)

/** Answers the welcome wizard with the least that it asks for. Its first store has the name of the business. */
export async function setUpBusiness(page: Page, name: string) {
  await fill(page, 'Nombre de la empresa', name)
  await page.getByRole('combobox', { name: 'Tipo de negocio' }).click()
  await press(page, 'Papelería')
  for (let step = 1; step < 5; step++) {
    await expect(page.getByText(`Paso ${step} de 5`)).toBeVisible()
    await press(page, 'Siguiente')
  }
  await press(page, 'Omitir')
  await press(page, '¡Entendido!')
}

export async function openSettings(page: Page, title: string) {
  if (page.viewportSize()!.width < 1024) await press(page, 'Abrir menú')
  await page.getByRole('link', { name: 'Configuración' }).click()
  await press(page, title)
}

type Store = { nombre?: string; direccion?: string }

export async function createStore(page: Page, store: Store) {
  await press(page, 'Nueva Sucursal')
  await saveStore(page, store)
}

/** For a business that has only one. */
export async function editStore(page: Page, store: Store) {
  await page.getByRole('button', { name: /^Editar / }).click()
  await saveStore(page, store)
}

async function saveStore(page: Page, { nombre, direccion }: Store) {
  if (nombre) await fill(page, 'Nombre de la sucursal', nombre)
  if (direccion) await fill(page, 'Dirección física', direccion)
  const save = page.getByRole('button', { name: /^Guardar / })
  await save.click()
  await expect(save).toBeHidden()
}
