import type { Page } from '@playwright/test'
import { confirmEmail, type Person, register } from './account'
import { expect } from './device'
import { fill, openSettings, press } from './shop'

interface InviteOptions {
  /** The name of the profile that she makes for him. */
  role?: string
  /** The rights in it, by their labels; all of them if it is left out. */
  rights?: RegExp
  /** The owner, who has yet to confirm his address. */
  unconfirmed?: Person
  /** A store where the collaborator doesn't work. */
  without?: string
}

/** The owner asks somebody to work for her, in all stores but one. Leaves her list of collaborators open. */
export async function invite(
  page: Page,
  { name, email }: Person,
  { role = 'Vendedor', rights, unconfirmed, without }: InviteOptions = {},
) {
  await openSettings(page, 'Perfiles de Acceso')
  await press(page, 'Nuevo Perfil')
  await fill(page, 'Nombre del Perfil / Rol', role)
  for (const flag of rights ? await page.getByRole('switch').all() : []) {
    if (!rights!.test((await flag.getAttribute('aria-label'))!)) await flag.click()
  }
  await press(page, 'Guardar Perfil')
  await press(page, 'Volver')
  await press(page, 'Usuarios')
  await press(page, 'Nuevo Usuario')
  await fill(page, 'Nombre completo', name)
  await fill(page, 'Correo electrónico', email)
  await page.getByRole('combobox', { name: /^Perfil de acceso/ }).click()
  await press(page, role)
  if (without) await page.getByRole('switch', { name: without, exact: true }).click()
  await press(page, 'Guardar Usuario')
  if (unconfirmed) {
    await expect(page.getByText('Solo con un correo confirmado puedes invitar')).toBeVisible()
    await confirmEmail(page, unconfirmed)
    await press(page, 'Ya lo confirmé')
  }
  await expect(page.getByText(email)).toBeVisible()
}

/** Whoever was invited makes his account on his own device, and opens the shop. */
export async function join(page: Page, person: Person, owner: Person, business: string) {
  await register(page, person)
  await page.getByRole('button', { name: owner.email }).click()
  await expect(page.getByRole('button', { name: 'Ya lo confirmé' })).toBeVisible()
  await confirmEmail(page, person)
  await press(page, 'Ya lo confirmé')
  await page.getByRole('button', { name: business }).click()
  await press(page, '¡Entendido!')
}
