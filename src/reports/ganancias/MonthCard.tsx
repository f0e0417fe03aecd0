import { StyleSheet, View } from 'react-native'
import { formatMoney } from '../../lib/money'
import { Card, Divider, space } from '../../ui'
import { Summary } from '../shared/Summary'
import type { MonthlyData } from './annualSummary'
import { Spent } from './Spent'

/** What one month earned. */
export const MonthCard = ({ monthData }: { monthData: MonthlyData }) => (
  <Card title={monthData.monthName}>
    <View style={styles.tiles}>
      <Summary
        variant="titleMedium"
        margin={2 * space.l}
        figures={[
          { label: 'Ventas Totales', value: formatMoney(monthData.ventas), color: 'text' },
          {
            label: 'Balance',
            value: formatMoney(monthData.balance),
            color: monthData.balance < 0 ? 'danger' : 'success',
          },
        ]}
      />
    </View>
    <Divider />
    <Spent {...monthData} />
  </Card>
)

const styles = StyleSheet.create({ tiles: { paddingHorizontal: space.l, paddingBottom: space.l } })
