import { useEffect, useRef } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { radius } from './measures'
import { useTones } from './theme'

/** How far something long has come, from 0 to 1. */
export function Progress({ value, label }: { value: number; label: string }) {
  const { primary } = useTones()
  const share = Math.min(1, Math.max(0, value))
  const shown = useRef(new Animated.Value(share)).current
  useEffect(() => {
    Animated.timing(shown, { toValue: share, duration: 350, useNativeDriver: false }).start()
  }, [shown, share])
  const width = shown.interpolate({ inputRange: [0, 1], outputRange: ['0%', '100%'] })
  return (
    <View
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(share * 100)}
      style={[styles.track, { backgroundColor: primary.fill }]}
    >
      <Animated.View style={[styles.done, { width, backgroundColor: primary.solid }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  track: { alignSelf: 'stretch', height: 8, borderRadius: radius.round, overflow: 'hidden' },
  done: { height: 8, borderRadius: radius.round },
})
