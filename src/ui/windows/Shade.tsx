import { Pressable, StyleSheet } from 'react-native'
import { isLateTap } from './doubleTap'

interface ShadeProps {
  onPress: () => void
  /** Doesn't darken what lies behind. */
  clear?: boolean
  testID?: string
}

/** The dark layer between a window and the page below. A press on it closes the window. */
export const Shade = ({ onPress, clear, testID }: ShadeProps) => (
  <Pressable
    {...notFocusable}
    // The second tap of a double tap would close what the first one has opened.
    onPress={(event) => {
      if (!isLateTap(event)) onPress()
    }}
    aria-hidden
    testID={testID}
    style={[StyleSheet.absoluteFill, !clear && styles.dark]}
  />
)

// A browser gives the focus to the first element of a new window that can have it, even with a `tabIndex` of -1. If
// that were the shade, Enter would close the window.
const notFocusable = { tabIndex: null } as object

const styles = StyleSheet.create({ dark: { backgroundColor: 'rgba(0, 0, 0, 0.5)' } })
