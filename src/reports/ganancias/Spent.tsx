import { formatMoney } from '../../lib/money'
import { Amount, Figure, Figures } from '../../ui'
import { useColumns } from '../shared/useColumns'

interface SpentProps {
  compras: number
  costoMercancia: number
  gastos: number
}

/** What was spent in a month or a year, at the foot of its card. */
export function Spent({ compras, costoMercancia, gastos }: SpentProps) {
  const figures = [
    ['Compras', compras],
    ['Coste Mercancía', costoMercancia],
    ['Gastos', gastos],
  ] as const
  const values = figures.map(([, value]) => formatMoney(value))
  return (
    <Figures columns={useColumns({ values, variant: 'titleSmall' })}>
      {figures.map(([label, value]) => (
        <Figure key={label} label={label}>
          <Amount commas value={value} variant="titleSmall" />
        </Figure>
      ))}
    </Figures>
  )
}
