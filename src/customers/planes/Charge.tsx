import { plainMoney } from '../../lib/money'
import { Amount, Row } from '../../ui'

interface ChargeProps {
  nombre: string
  /** Of a kit what it was sold with, and so which size or colour was chosen. */
  componentes?: string | null
  /** "2", or "1 concepto" */
  cantidad: string
  precio: number
  importe: number
  /** After the price: "Devuelto: 1". */
  nota?: string
}

/** Something that a customer bought, with what it cost. */
export const Charge = ({ nombre, componentes, cantidad, precio, importe, nota }: ChargeProps) => (
  <Row
    title={nombre}
    subtitle={[componentes, [`${cantidad} x ${plainMoney(precio)}`, nota].filter(Boolean).join(' · ')]
      .filter(Boolean)
      .join('\n')}
    below={<Amount value={importe} />}
  />
)
