import { AccessibilityInfo, Animated, Platform } from 'react-native'

let isReduced = false
const obey = (wish: boolean) => {
  isReduced = wish
}
AccessibilityInfo.isReduceMotionEnabled().then(obey, () => {})
AccessibilityInfo.addEventListener('reduceMotionChanged', obey)

/** Whether the device asks that nothing moves. */
export const isMotionReduced = () => isReduced

type Timing = Omit<Animated.TimingAnimationConfig, 'useNativeDriver'> & { duration: number }

/** `Animated.timing`, done at once where people want nothing to move. `isDrawn`: it changes more than place and shade. */
export const move = (value: Animated.Value, { duration, ...timing }: Timing, isDrawn = false) =>
  Animated.timing(value, {
    ...timing,
    duration: isReduced ? 0 : duration,
    useNativeDriver: Platform.OS !== 'web' && !isDrawn,
  })
