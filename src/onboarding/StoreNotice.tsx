import { useStoreLabels } from '../session/tiendas/tiendasQueries'
import { Notice } from '../ui'

/** Says into which store an import goes, where the business has several. */
export function StoreNotice({ tiendaId }: { tiendaId: string }) {
  const name = useStoreLabels()(tiendaId)
  return name ? <Notice icon="store-outline">{`Se guarda en ${name}`}</Notice> : null
}
