import { db, useLive } from '../database'
import { queryEmpresa } from '../database/records/businessRecords'
import { chooseOtherBusiness } from '../session/business/chooseOtherBusiness'
import { useDatabaseSelectionStore } from '../session/business/useDatabaseSelectionStore'
import { Card, Row, useOnce } from '../ui'

/** The business that is open, and the way to another one. */
export function BusinessCard() {
  const ownerId = useDatabaseSelectionStore((state) => state.selectedOwnerId) ?? ''
  const { data } = useLive(queryEmpresa(db, ownerId))
  const [choose, isLooking] = useOnce(chooseOtherBusiness)
  return (
    <Card>
      <Row
        icon="storefront-outline"
        title={data?.[0]?.nombre || 'Negocio sin nombre'}
        subtitle={isLooking ? 'Buscando otros negocios…' : 'Elegir otro negocio'}
        chevron
        onPress={choose}
      />
    </Card>
  )
}
