import { StyleSheet, View } from 'react-native'
import { formatMoney } from '../../lib/money'
import { Notice, space } from '../../ui'

/** Says by how much the cash of a closed shift changed after its cut. */
export const CambioNotice = ({ cambio }: { cambio: number }) => (
  <View style={styles.notice}>
    <Notice color="orangeWarning" icon="alert">
      Cambió después del corte: {cambio > 0 && '+'}
      {formatMoney(cambio)}
    </Notice>
  </View>
)

const styles = StyleSheet.create({ notice: { paddingHorizontal: space.l, paddingVertical: space.m } })
