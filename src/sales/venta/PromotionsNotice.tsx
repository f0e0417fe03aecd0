import { Notice } from '../../ui'
import type { VentasLogic } from './useVentasLogic'

/** The customer would pay the full price, and nobody would know why. */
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
