import { StyleSheet, View } from 'react-native'
import { bold, space, Text, tabular, useTheme } from '../../ui'
import type { DetalleRow, DetalleSection } from './detalleSections'

interface TableRow extends Pick<DetalleRow, 'id' | 'cells' | 'value' | 'color'> {
  look: 'head' | 'plain' | 'shaded'
  /** How much of the width each cell takes, in proportion to the others. */
  shares: number[]
}

/** Puts the names of the columns above the records of each section. */
export const toTables = (sections: DetalleSection[]) =>
  sections.map(({ title, columns, items }) => {
    const names = Object.keys(columns)
    const shares = Object.values(columns)
    const head: TableRow = {
      id: title,
      cells: names.slice(0, -1),
      value: names.at(-1)!,
      look: 'head',
      shares,
    }
    // The last one is plain: a shaded one has the colour of the sheet below it.
    const rows = items.map(
      (row, index): TableRow => ({ ...row, look: (items.length - index) % 2 ? 'plain' : 'shaded', shares }),
    )
    return { title, items: rows.length ? [head, ...rows] : [] }
  })

export function TableLine({ row: { cells, value, color, look, shares } }: { row: TableRow }) {
  const { colors } = useTheme()
  const head = look === 'head' && ({ variant: 'labelMedium', color: 'textSecondary' } as const)
  return (
    <View style={[styles.line, look === 'shaded' && { backgroundColor: colors.card }]}>
      {cells.map((cell, column) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the columns keep their places
        <Text key={column} variant="bodyMedium" {...head} style={[styles.cell, { flex: shares[column] }]}>
          {cell}
        </Text>
      ))}
      <Text
        variant="titleSmall"
        color={color}
        {...head}
        style={[styles.cell, styles.value, { flex: shares.at(-1) }, !head && bold, tabular]}
      >
        {value}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 44,
    paddingHorizontal: space.l,
    paddingVertical: space.s,
  },
  // Browsers would let a long name run over what is beside it.
  cell: { minWidth: 0 },
  value: { textAlign: 'right' },
})
