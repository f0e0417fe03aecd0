import type { Routes } from '../../lib/routes'
import { navigate } from '../../ui/navigation'

/** The link of a card to the page that has everything. */
export type SeeAll = { label: string; onPress: () => void }

export const seeAll = <Name extends 'ActivityHistory' | 'Movimientos' | 'Inventario'>(
  route: Name,
  params?: Routes[Name],
): SeeAll => ({ label: 'Ver todo', onPress: () => navigate(route, ...([params] as never)) })
