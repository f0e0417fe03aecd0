import { Notice } from '../../ui'
import type { VentasLogic } from './useVentasLogic'

/** Says that promotions could not be read: without it the customer would pay the full price, and nobody know why. */
export const PromotionsNotice = ({
  sale: { promotionsRead },
}: {
  sale: Pick<VentasLogic, 'promotionsRead'>
}) =>
  promotionsRead.error &&
  !promotionsRead.data && (
    <Notice color="danger" action={{ label: 'Reintentar', onPress: promotionsRead.retry! }}>
      No se pudieron leer las promociones. El total va sin ellas.
    </Notice>
  )
