import { StyleSheet, View } from 'react-native'
import type { CajaAjuste } from '../../database/tables'
import { SecondAction, space } from '../../ui'

/** Puts money into the till or takes it out, outside of sales and expenses. */
export const MoveMoney = ({ onPress }: { onPress: (tipo: CajaAjuste['tipo']) => void }) => (
  <View style={styles.buttons}>
    <SecondAction
      icon="cash-plus"
      color="success"
      label="Ingresar Dinero"
      onPress={() => onPress('ingreso')}
      style={styles.half}
    />
    <SecondAction
      icon="cash-minus"
      color="danger"
      label="Retirar Dinero"
      onPress={() => onPress('egreso')}
      style={styles.half}
    />
  </View>
)

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', gap: space.m },
  half: { flex: 1 },
})
