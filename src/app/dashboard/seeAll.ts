import type { Routes } from '../../lib/routes'
import { navigate } from '../../ui/navigation'

/** The link of a card to the page that has everything. */
export type SeeAll = { label: string; onPress: () => void }

/** None while the app doesn't have that page. */
export const seeAll = <Name extends 'ActivityHistory' | 'Documentos' | 'Inventario'>(
  route: Name,
  routes: string[],
  params?: Routes[Name],
): SeeAll | undefined =>
  routes.includes(route)
    ? { label: 'Ver todo', onPress: () => navigate(route, ...([params] as never)) }
    : undefined
