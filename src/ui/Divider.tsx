import { StyleSheet, View } from 'react-native'
import { useTheme } from './theme'

/** A hairline; `inset` leaves room for what stands left of the text. */
export function Divider({ inset = 0 }: { inset?: number }) {
  const { theme, colors } = useTheme()
  const opacity = theme === 'dark' ? 0.7 : 0.55
  return <View style={[styles.line, { marginLeft: inset, backgroundColor: colors.border, opacity }]} />
}

const styles = StyleSheet.create({ line: { height: 1 } })
