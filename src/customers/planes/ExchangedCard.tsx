import {
  describeExchangePayment,
  type ExchangedGood,
  type ExchangePayment,
} from '../../ledger/returns/exchangedGoods'
import { Amount, Card, Row, Rows } from '../../ui'
import { Charge } from './Charge'

interface ExchangedCardProps {
  goods: readonly ExchangedGood[]
  /** What he paid for them besides what came back. */
  payments: readonly ExchangePayment[]
}

/** What a customer got for goods of a sale that came back. Nothing where there was no exchange. */
export const ExchangedCard = ({ goods, payments }: ExchangedCardProps) =>
  goods.length > 0 && (
    <Card title="Entregado a Cambio">
      <Rows inset={16}>
        {goods.map(({ id, nombre, componentes, cantidad, precioUnitario }) => (
          <Charge
            key={id}
            nombre={nombre}
            componentes={componentes}
            cantidad={`${cantidad}`}
            precio={precioUnitario}
            importe={cantidad * precioUnitario}
          />
        ))}
        {payments.map((payment) => (
          <Row
            key={payment.id}
            title={describeExchangePayment(payment)}
            right={<Amount value={payment.monto} />}
          />
        ))}
      </Rows>
    </Card>
  )
