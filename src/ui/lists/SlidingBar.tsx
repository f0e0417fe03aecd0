import { type ReactNode, useEffect, useState } from 'react'
import { Animated, type NativeScrollEvent, type NativeSyntheticEvent, StyleSheet } from 'react-native'
import { useTheme } from '../look/theme'

/** The state that a `SlidingBar` shares with the list below it. */
export function useSlidingBar(isEmpty: boolean) {
  const [height, setHeight] = useState(0)
  const [bar] = useState(() => ({ offset: new Animated.Value(0), hidden: 0, scrolled: 0 }))
  const hide = (points: number) => {
    bar.hidden = Math.max(0, Math.min(points, height, bar.scrolled))
    bar.offset.setValue(-bar.hidden)
  }
  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { y } = nativeEvent.contentOffset
    const moved = y - bar.scrolled
    bar.scrolled = Math.max(0, y)
    hide(bar.hidden + moved)
  }
  // An empty list can't be scrolled, so the bar would never come back.
  useEffect(() => {
    if (!isEmpty) return
    bar.scrolled = 0
    bar.hidden = 0
    bar.offset.setValue(0)
  }, [isEmpty, bar])
  return { height, onScroll, bar: { offset: bar.offset, onHeight: setHeight, onFocus: () => hide(0) } }
}

interface SlidingBarProps {
  bar: ReturnType<typeof useSlidingBar>['bar']
  children: ReactNode
}

/** Search and filters of a phone's list: they leave as it scrolls down, and are back as soon as it scrolls up. */
export function SlidingBar({ bar, children }: SlidingBarProps) {
  const { colors } = useTheme()
  return (
    <Animated.View
      onLayout={({ nativeEvent }) => bar.onHeight(nativeEvent.layout.height)}
      onFocus={({ target }) => {
        // Only when the focus came with the Tab key. While a finger presses a button, the bar may not move it away.
        const { matches } = target as unknown as Partial<Element>
        if (matches?.call(target, ':focus-visible') ?? true) bar.onFocus()
      }}
      style={[styles.bar, { backgroundColor: colors.background, transform: [{ translateY: bar.offset }] }]}
    >
      {children}
    </Animated.View>
  )
}

const styles = StyleSheet.create({ bar: { position: 'absolute', top: 0, left: 0, right: 0, zIndex: 1 } })
