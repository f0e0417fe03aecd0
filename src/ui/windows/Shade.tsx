import { Pressable, StyleSheet } from 'react-native'

interface ShadeProps {
  onPress: () => void
  /** Leaves what lies behind as bright as it is. */
  clear?: boolean
  testID?: string
}

/** Lies behind a window over everything else. A press on it closes the window; the keyboard has Escape for that. */
export const Shade = ({ onPress, clear, testID }: ShadeProps) => (
  <Pressable
    {...notFocusable}
    onPress={onPress}
    aria-hidden
    testID={testID}
    style={[StyleSheet.absoluteFill, !clear && styles.dark]}
  />
)

// Browsers put the focus of a new window on the first thing that takes it, even with -1, and Enter would close the
// window again.
const notFocusable = { tabIndex: null } as object

const styles = StyleSheet.create({ dark: { backgroundColor: 'rgba(0, 0, 0, 0.5)' } })
