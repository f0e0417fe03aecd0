import { StyleSheet, View } from 'react-native'
import { formatMoney } from '../../lib/money'
import { Notice, space } from '../../ui'

/** The money that came into the shift of a cut, or left it, after the cut. */
export const CambioNotice = ({ cambio }: { cambio: number }) => (
  <View style={styles.notice}>
    <Notice color="orangeWarning" icon="alert">
      Cambió después del corte: {cambio > 0 && '+'}
      {formatMoney(cambio)}
    </Notice>
  </View>
)

const styles = StyleSheet.create({ notice: { paddingHorizontal: space.l, paddingVertical: space.m } })
