import { StyleSheet, View } from 'react-native'
import { Icon } from './Icon'
import { radius } from './measures'
import { useSurface } from './surface'
import { Text } from './Text'
import { Touch } from './Touch'
import { tabular } from './type'

interface StepperProps {
  /** What is counted, for people who can't see it. */
  label: string
  value: number
  onChange: (value: number) => void
  min?: number
  max?: number
}

export function Stepper({ label, value, onChange, min = 0, max = Number.POSITIVE_INFINITY }: StepperProps) {
  const { paper } = useSurface()
  const step = (by: 1 | -1) => {
    const isLast = by < 0 ? value <= min : value >= max
    return (
      <Touch
        aria-label={by < 0 ? `${label}: menos` : `${label}: más`}
        disabled={isLast}
        onPress={() => onChange(Math.min(max, Math.max(min, value + by)))}
        style={[styles.step, isLast && styles.disabled]}
      >
        <Icon name={by < 0 ? 'minus' : 'plus'} size={20} />
      </Touch>
    )
  }
  return (
    <View style={[styles.stepper, { backgroundColor: paper }]}>
      {step(-1)}
      <Text variant="titleMedium" style={[tabular, styles.value]} aria-label={`${label}: ${value}`}>
        {value}
      </Text>
      {step(1)}
    </View>
  )
}

const styles = StyleSheet.create({
  stepper: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    borderRadius: radius.field,
  },
  step: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  value: { minWidth: 32, textAlign: 'center' },
  disabled: { opacity: 0.5 },
})
