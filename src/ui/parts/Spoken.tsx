import { useEffect } from 'react'
import { AccessibilityInfo, Platform, StyleSheet, Text } from 'react-native'

/** A text that is not shown, but said to people who use a screen reader, each time when it changes. */
export function Spoken({ children }: { children: string }) {
  useEffect(() => {
    if (children && Platform.OS !== 'web') AccessibilityInfo.announceForAccessibility(children)
  }, [children])
  // Browsers say what changes in an element that was there before.
  return Platform.OS === 'web' ? (
    <Text aria-live="polite" style={styles.hidden}>
      {children}
    </Text>
  ) : null
}

const styles = StyleSheet.create({
  // Without any size browsers would leave it out.
  hidden: {
    position: 'absolute',
    width: 1,
    height: 1,
    overflow: 'hidden',
    opacity: 0,
    pointerEvents: 'none',
  },
})
