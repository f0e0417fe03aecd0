import { StyleSheet, View } from 'react-native'
import { radius } from './measures'
import { useTones } from './theme'

/** How far something long has come, from 0 to 1. */
export function Progress({ value, label }: { value: number; label: string }) {
  const { primary } = useTones()
  const percent = Math.round(Math.min(1, Math.max(0, value)) * 100)
  return (
    <View
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      style={[styles.track, { backgroundColor: primary.fill }]}
    >
      <View style={[styles.done, { width: `${percent}%`, backgroundColor: primary.solid }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  track: { alignSelf: 'stretch', height: 8, borderRadius: radius.round, overflow: 'hidden' },
  done: { height: 8, borderRadius: radius.round },
})
