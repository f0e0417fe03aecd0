import { StyleSheet, View } from 'react-native'
import { type ColorName, Figure, space, Text, tabular, useIsWide } from '../../ui'
import type { TypeVariant } from '../../ui/look/type'
import { useColumns } from './useColumns'

interface SummaryProps {
  figures: {
    label: string
    /** A number in words, or money from `formatMoney`. */
    value: string
    color: ColorName
  }[]
  variant?: TypeVariant
  /** For those in a card: what it and the page keep free left and right of them. */
  margin?: number
}

/** The figures that sum a report up: up to three beside each other, more in two columns; in a wide window all. */
export function Summary({ figures, variant = 'titleLarge', margin }: SummaryProps) {
  const isWide = useIsWide()
  const most = figures.length > 3 && !isWide ? 2 : figures.length
  const columns = useColumns({ values: figures.map(({ value }) => value), variant, most, margin })
  return (
    <View style={styles.figures}>
      {figures.map(({ label, value, color }) => (
        // 90 % instead of 100 %, as there are gaps between the figures.
        <View key={label} style={[styles.cell, { flexBasis: `${90 / columns}%` }]}>
          <Figure label={label} tile={color === 'text' ? 'paper' : color}>
            <Text variant={variant} color={color} style={tabular}>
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
