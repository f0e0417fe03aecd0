import { StyleSheet, View } from 'react-native'
import { type ColorName, Figure, space, Text, tabular, useIsWide } from '../../ui'

interface SummaryProps {
  figures: {
    label: string
    /** A number in words, or money from `formatMoney`. */
    value: string
    color: ColorName
  }[]
}

/** The figures that sum a report up: up to three beside each other, more in two columns; in a wide window all. */
export function Summary({ figures }: SummaryProps) {
  const isWide = useIsWide()
  const share = figures.length > 3 && !isWide ? '40%' : '0%'
  return (
    <View style={styles.figures}>
      {figures.map(({ label, value, color }) => (
        <View key={label} style={[styles.cell, { flexBasis: share }]}>
          <Figure label={label} tile={color === 'text' ? 'paper' : color}>
            <Text variant="titleLarge" color={color} style={tabular}>
              {value}
            </Text>
          </Figure>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  figures: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
  cell: { flexDirection: 'row', flexGrow: 1 },
})
