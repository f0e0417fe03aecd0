import { StyleSheet, View } from 'react-native'
import { useTheme } from '../look/theme'

interface DividerProps {
  /** Where the line starts, so that it begins below the text and not below its icon. */
  inset?: number
  /** Draws the line from top to bottom, at the left edge of the part around it. */
  vertical?: boolean
}

export function Divider({ inset = 0, vertical }: DividerProps) {
  const { theme, colors } = useTheme()
  const opacity = theme === 'dark' ? 0.7 : 0.55
  return (
    <View
      style={[
        vertical ? styles.edge : styles.line,
        { marginLeft: inset, backgroundColor: colors.border, opacity },
      ]}
    />
  )
}

const styles = StyleSheet.create({
  line: { height: 1 },
  edge: { position: 'absolute', left: 0, top: 0, bottom: 0, width: 1 },
})
