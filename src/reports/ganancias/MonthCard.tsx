import { StyleSheet, View } from 'react-native'
import { Amount, Card, Divider, Figure, Figures, space } from '../../ui'
import type { MonthlyData } from './annualSummary'

/** What one month earned. */
export function MonthCard({ monthData }: { monthData: MonthlyData }) {
  const { monthName, ventas, balance, compras, costoMercancia, gastos } = monthData
  const color = balance < 0 ? 'danger' : 'success'
  return (
    <Card title={monthName}>
      <View style={styles.tiles}>
        <Figure label="Ventas Totales" tile="paper">
          <Amount commas value={ventas} />
        </Figure>
        <Figure label="Balance" tile={color}>
          <Amount commas value={balance} color={color} />
        </Figure>
      </View>
      <Divider />
      <Figures columns={3}>
        <Figure label="Compras">
          <Amount commas value={compras} variant="titleSmall" />
        </Figure>
        <Figure label="Coste Mercancía">
          <Amount commas value={costoMercancia} variant="titleSmall" />
        </Figure>
        <Figure label="Gastos">
          <Amount commas value={gastos} variant="titleSmall" />
        </Figure>
      </Figures>
    </Card>
  )
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', gap: space.s, paddingHorizontal: space.l, paddingBottom: space.l },
})
