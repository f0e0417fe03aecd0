import { useEffect, useRef } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { radius } from '../look/measures'
import { move } from '../look/motion'
import type { ColorName } from '../look/palette'
import { useTones } from '../look/theme'

interface ProgressProps {
  /** From 0 to 1. */
  value: number
  label: string
  color?: ColorName
}

/** How far something has come. */
export function Progress({ value, label, color = 'primary' }: ProgressProps) {
  const tone = useTones()[color]
  const share = Math.min(1, Math.max(0, value))
  const shown = useRef(new Animated.Value(share)).current
  const last = useRef(share)
  useEffect(() => {
    if (last.current === share) return
    last.current = share
    move(shown, { toValue: share, duration: 350 }, true).start()
  }, [shown, share])
  const width = shown.interpolate({ inputRange: [0, 1], outputRange: ['0%', '100%'] })
  return (
    <View
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(share * 100)}
      style={[styles.track, { backgroundColor: tone.fill }]}
    >
      <Animated.View style={[styles.done, { width, backgroundColor: tone.solid }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  track: { alignSelf: 'stretch', height: 8, borderRadius: radius.round, overflow: 'hidden' },
  done: { height: 8, borderRadius: radius.round },
})
