import { navigate } from '../../ui/navigation'

/** The link of a card to the page that has everything. */
export type SeeAll = { label: string; onPress: () => void }

/** None while the app doesn't have that page. */
export const seeAll = (
  route: 'ActivityHistory' | 'Documentos' | 'Inventario',
  routes: string[],
): SeeAll | undefined =>
  routes.includes(route) ? { label: 'Ver todo', onPress: () => navigate(route) } : undefined
