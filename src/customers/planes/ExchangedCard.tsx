import type { ExchangedGood } from '../../ledger/returns/exchangedGoods'
import { plainMoney } from '../../lib/money'
import { Amount, Card, Row, Rows } from '../../ui'

/** What a customer got for goods of a sale that came back. Nothing where there was no exchange. */
export const ExchangedCard = ({ goods }: { goods: readonly ExchangedGood[] }) =>
  goods.length > 0 && (
    <Card title="Entregado a Cambio">
      <Rows inset={16}>
        {goods.map(({ id, nombre, cantidad, precioUnitario }) => (
          <Row
            key={id}
            title={nombre}
            subtitle={`${cantidad} x ${plainMoney(precioUnitario)}`}
            below={<Amount value={cantidad * precioUnitario} />}
          />
        ))}
      </Rows>
    </Card>
  )
