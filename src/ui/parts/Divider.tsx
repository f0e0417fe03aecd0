import { StyleSheet, View } from 'react-native'
import { useTheme } from '../look/theme'

interface DividerProps {
  /** Leaves room for what stands left of the text. */
  inset?: number
  /** At the left edge of what it stands in. */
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
