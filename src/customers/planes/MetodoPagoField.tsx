import { StyleSheet, View } from 'react-native'
import { Chip, space, Text } from '../../ui'
import { metodosPago } from './metodosPago'

interface MetodoPagoFieldProps {
  label: string
  value: string
  onChange: (metodoPago: string) => void
  /** Also offers "Otro", which adds nothing to a till. */
  others?: boolean
}

export const MetodoPagoField = ({ label, value, onChange, others }: MetodoPagoFieldProps) => (
  <View style={styles.field}>
    <Text variant="labelMedium">{label}</Text>
    <View style={styles.chips}>
      {metodosPago
        .filter(({ label }) => others || label !== 'Otro')
        .map(({ label, icon }) => (
          <Chip
            key={label}
            label={label}
            icon={icon}
            selected={label === value}
            onPress={() => onChange(label)}
          />
        ))}
    </View>
  </View>
)

const styles = StyleSheet.create({
  field: { gap: 2 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s },
})
